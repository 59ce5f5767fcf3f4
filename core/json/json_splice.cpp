// Adds existing JSON text to a fragment: checks it, drops its white space, and breaks it into lines
// like the rest of the fragment.

#include <stdexcept>

#include "core/json/json_fragment.h"
#include "core/text/text.h"
#include "core/text/unicode.h"

namespace Qorvel::Core::JsonUtil {

namespace {

// White space inside a string is treated differently: a blank is copied, and the other three are
// rejected as control characters.
constexpr std::string_view WhiteSpace = " \t\n\r";
constexpr std::string_view Digits = "0123456789";

bool IsOneOf(std::string_view letters, char letter) {
  return letters.find(letter) != std::string_view::npos;
}

}  // namespace

// Reads the text token by token and appends each one to the fragment's _json as soon as it has
// passed its checks. Two things decide what may come next: _last, the last character written, and
// the fragment's _open, the brackets still open, which the splice shares and changes. The text may
// end with brackets open or right after a key's colon, and the fragment carries on from there.
class JsonFragment::Splice {
 public:
  Splice(JsonFragment& fragment, std::string_view text, bool follows_key)
      : _fragment(fragment),
        _text(text),
        _open_before(fragment._open.size()),
        _follows_key(follows_key) {}

  void Run();

 private:
  void TakeToken();
  void TakeOpening();
  void TakeClosing();
  void TakeString();
  void CheckEscape();
  void TakeNumber();
  void TakeWord();

  // A backslash at the very end of the text pushes the position one past the size, so this can't
  // test with ==.
  bool IsAtEnd() const { return _position >= _text.size(); }
  char Letter() const { return _text[_position]; }
  /// Writes the text from `start` to the current position.
  void CopyFrom(std::size_t start);
  // A value ends in a digit, a closing bracket, a quote, the e of true or false, or the l of null.
  // A key counts too, because of its quote.
  bool IsAfterValue() const { return IsOneOf(Digits, _last) || IsOneOf("]}\"el", _last); }
  /// After a key, only one value may come.
  bool IsValueOfKey() const { return _follows_key && _fragment._open.size() == _open_before; }

  /// Adds the position and the text to the message.
  [[noreturn]] void Fail(std::string_view problem) const;
  /// The character at the position, for messages.
  std::string_view Character() const;

  JsonFragment& _fragment;
  const std::string_view _text;
  const std::size_t _open_before;
  const bool _follows_key;
  std::size_t _position = 0;
  char _last = ' ';  // the last character written
};

void JsonFragment::WriteSerialized(std::string_view json) {
  const bool follows_key = _has_key;
  if (!BeforeSplice(json.find_first_not_of(WhiteSpace) == std::string_view::npos)) return;
  Splice(*this, json, follows_key).Run();
}

void JsonFragment::Splice::Run() {
  while (!IsAtEnd()) {
    if (IsOneOf(WhiteSpace, Letter())) {
      ++_position;
    } else {
      TakeToken();
    }
  }
  if (_last == ',') {
    throw std::invalid_argument(
        Format("Ending comma in serialized JSON string.  String: {0}", _text));
  }
  // Sets the state for whatever is written next: after [1 a comma is needed, after {"a": none is,
  // and a value is due.
  _fragment._needs_comma = !IsOneOf("{[:", _last);
  _fragment._has_key = _last == ':';
}

void JsonFragment::Splice::TakeToken() {
  switch (Letter()) {
    case '{':
    case '[':
      return TakeOpening();
    case '}':
    case ']':
      return TakeClosing();
    case '"':
      return TakeString();
    case 't':
    case 'f':
    case 'n':
      return TakeWord();
    case ',':
      if (!IsAfterValue() || IsValueOfKey()) Fail("Unexpected comma in serialized JSON string");
      // The increment is done before CopyFrom's body runs, so exactly one character is copied.
      CopyFrom(_position++);
      return _fragment.StartLine();
    case ':':
      if (_last != '"' || _fragment._open.ends_with('[') || IsValueOfKey()) {
        Fail("Unexpected colon not after a string terminator for an object key");
      }
      return CopyFrom(_position++);
    default:
      return TakeNumber();
  }
}

void JsonFragment::Splice::TakeOpening() {
  if (IsAfterValue()) {
    Fail(Letter() == '{' ? "Unexpected object start in serialized JSON string"
                         : "Unexpected array start in serialized JSON string");
  }
  // The bracket goes on the stack before StartLine runs, so the new line belongs to the inside.
  // TakeClosing does the reverse.
  _fragment._open += Letter();
  CopyFrom(_position++);
  _fragment.StartLine();
}

void JsonFragment::Splice::TakeClosing() {
  const bool is_object = Letter() == '}';
  const bool is_own = _fragment._open.size() > _open_before;
  // is_own comes first, as it also proves that _open isn't empty before back() is called. With {[
  // open in the fragment, a lone ] in the text fails here, while [] closes its own bracket. A
  // comma or colon right before the bracket fails too, as in [1,].
  if (!is_own || _fragment._open.back() != (is_object ? '{' : '[') || IsOneOf(":,", _last)) {
    Fail(is_object ? "Serialized JSON string will unexpectedly terminate an object"
                   : "Serialized JSON string will unexpectedly terminate an array");
  }
  _fragment._open.pop_back();
  _fragment.StartLine();
  CopyFrom(_position++);
}

void JsonFragment::Splice::TakeString() {
  if (IsAfterValue()) Fail("Unexpected string start in serialized json string");
  const std::size_t start = _position++;
  for (; !IsAtEnd() && Letter() != '"'; ++_position) {
    // The cast keeps bytes of 0x80 and above, which are parts of UTF-8 characters, from looking
    // negative and so smaller than 0x20.
    if (const auto unit = static_cast<unsigned char>(Letter()); unit < 0x20) {
      Fail(Format("Unescaped control character {0} found in JSON string", unit));
    }
    // CheckEscape stops on the escape's last letter and the loop steps past it, so an escaped
    // quote doesn't end the string.
    if (Letter() == '\\') CheckEscape();
  }
  if (IsAtEnd()) {
    throw std::invalid_argument(
        Format("String unterminated in serialized JSON string.  String: {0}", _text));
  }
  ++_position;
  CopyFrom(start);
}

/// Stops at the last letter of the escape.
void JsonFragment::Splice::CheckEscape() {
  ++_position;
  // TakeString then finds the end and reports the string as unterminated.
  if (IsAtEnd()) return;
  if (!IsOneOf("\"/\\bfnrtu", Letter())) {
    Fail(Format("Unexpected escape sequence \\{0} in JSON string", Character()));
  }
  if (Letter() != 'u') return;
  for (int i = 0; i < 4; ++i) {
    ++_position;
    // One more character must follow the digit, since the closing quote has still to come.
    if (_position + 1 >= _text.size()) {
      Fail("Unexpected end of string where hex digit is expected in serialized JSON string");
    }
    if (!Util::IsHexDigit(Letter())) {
      Fail(Format("Unexpected character {0} where hex digit expected in serialized JSON string",
                  Character()));
    }
  }
}

void JsonFragment::Splice::TakeNumber() {
  if (Letter() != '-' && !IsOneOf(Digits, Letter())) {
    Fail(Format("Unexpected character '{0}' in serialized JSON string", Character()));
  }
  if (IsAfterValue()) {
    Fail(Format("Unexpected number start {0} in serialized json string", Character()));
  }
  const std::size_t start = _position++;
  bool has_point = false;
  bool has_exponent = false;
  for (; !IsAtEnd() && !IsOneOf(WhiteSpace, Letter()) && !IsOneOf(",]}", Letter()); ++_position) {
    const char letter = Letter();
    if (letter == '.') {
      if (has_point || has_exponent) Fail("Serialized json string has an unexpected decimal");
      has_point = true;
    } else if (letter == 'e' || letter == 'E') {
      if (has_exponent) Fail("Serialized JSON string has a number with multiple exponents");
      has_exponent = true;
    } else if (letter == '+' || letter == '-') {
      if (!IsOneOf("eE", _text[_position - 1])) {
        Fail(Format("Serialized json string has {0} not at beginning or immediately after exponent",
                    letter));
      }
    } else if (!IsOneOf(Digits, letter)) {
      Fail(Format("Unexpected character {0} in serialized JSON string", Character()));
    }
  }
  // Rejects -, 1. and 2e+, which stop too early. The step back makes the message name the number's
  // last character, not what follows it.
  if (!IsOneOf(Digits, _text[_position - 1])) {
    --_position;
    Fail(Format("Unexpected character {0} in serialized JSON string", Character()));
  }
  CopyFrom(start);
}

void JsonFragment::Splice::TakeWord() {
  const std::string_view word = Letter() == 't' ? "true" : Letter() == 'f' ? "false" : "null";
  // Letters after the word are caught as the next token: in truefalse, the e before the f already
  // ends a value.
  if (IsAfterValue() || !_text.substr(_position).starts_with(word)) {
    Fail("Unexpected token in serialized JSON string");
  }
  _position += word.size();
  CopyFrom(_position - word.size());
}

void JsonFragment::Splice::CopyFrom(std::size_t start) {
  _fragment._json += _text.substr(start, _position - start);
  _last = _text[_position - 1];
}

std::string_view JsonFragment::Splice::Character() const {
  return Util::FirstCharacter(_text.substr(_position));
}

void JsonFragment::Splice::Fail(std::string_view problem) const {
  // Positions count bytes, but the message counts UTF-16 units: after a two-byte é the index is
  // one lower than the byte position.
  const std::size_t index = Util::Utf16Length(_text.substr(0, _position));
  throw std::invalid_argument(Format("{0} at index {1}.  String: {2}", problem, index, _text));
}

}  // namespace Qorvel::Core::JsonUtil
