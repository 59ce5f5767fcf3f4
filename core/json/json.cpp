/*
 * Reads JSON by recursive descent in one pass, and writes it by visiting values. `Next` names the
 * coming token, `ParseValue` picks the function for it, and all of them advance the shared
 * `_position`. Nothing here throws for bad text: a broken part becomes null, and reading goes on
 * from where it stopped. Text after the first value isn't looked at.
 */
#include "core/json/json.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>
#include <variant>
#include <vector>

#include "core/text/json_escapes.h"
#include "core/text/unicode.h"
#include "core/values/string_util.h"

namespace Qorvel::Core::JsonUtil::Json {

namespace {

constexpr std::string_view WhiteSpace = " \t\n\r";
// A number or word runs up to one of these, so "12]" yields "12", while "1x" is taken as a whole
// and fails as a number.
constexpr std::string_view WordEnds = " \t\n\r{}[],:\"";

class Parser {
 public:
  explicit Parser(std::string_view text) : _text(text) {}

  JsonValue ParseValue() { return ParseValue(Next()); }

 private:
  /// What kind of token comes next. Brackets, commas, colons and quotes stand for themselves, 0 for
  /// a number, and a first letter for true, false and null. An opening bracket, a quote or a number
  /// hasn't been consumed yet; the others have.
  char Next();
  static constexpr char End = '\0';
  static constexpr char Unknown = '?';

  JsonValue ParseValue(char token);
  JsonValue ParseObject();
  JsonValue ParseArray();
  std::optional<std::string> ParseString();
  JsonValue ParseNumber();
  std::string_view TakeWord();

  std::string_view _text;
  std::size_t _position = 0;
  int _depth = 0;
};

char Parser::Next() {
  // A failed search returns `npos`, the largest size. The minimum keeps the position within the
  // text.
  _position = std::min(_text.find_first_not_of(WhiteSpace, _position), _text.size());
  if (_position == _text.size()) return End;
  switch (const char letter = _text[_position]) {
    case '{':
    case '[':
    case '"':
      return letter;
    case '}':
    case ']':
    case ',':
    case ':':
      ++_position;
      return letter;
    default:
      if (letter == '-' || (letter >= '0' && letter <= '9')) return '0';
      // The word has at least one letter, because the characters that end a word were handled
      // above. Reading therefore always moves on.
      const std::string_view word = TakeWord();
      return word == "true" || word == "false" || word == "null" ? letter : Unknown;
  }
}

std::string_view Parser::TakeWord() {
  const std::size_t start = _position;
  _position = std::min(_text.find_first_of(WordEnds, start), _text.size());
  return _text.substr(start, _position - start);
}

JsonValue Parser::ParseValue(char token) {
  switch (token) {
    case '{':
    case '[': {
      if (_depth == MaxJsonDepth) {
        _position = _text.size();  // so that the values around it are null, too
        return nullptr;
      }
      ++_depth;
      JsonValue value = token == '{' ? ParseObject() : ParseArray();
      --_depth;
      return value;
    }
    case '"':
      return ParseString();
    case '0':
      return ParseNumber();
    case 't':
      return true;
    case 'f':
      return false;
    // A comma in place of a value has already been consumed and counts as null: in {"a":,"b":1} a
    // is null and b is 1.
    default:
      return nullptr;
  }
}

JsonValue Parser::ParseObject() {
  ++_position;
  std::vector<JsonObject::Member> members;
  for (char token = Next(); token != '}'; token = Next()) {
    // Commas are skipped, not required: {"a":1 "b":2,,} has two members.
    if (token == ',') continue;
    // The end of the text isn't a quote either, so an unfinished object leaves the loop here.
    if (token != '"') return nullptr;
    auto key = ParseString();
    if (!key || Next() != ':') return nullptr;
    members.emplace_back(*std::move(key), ParseValue());
  }
  return JsonObject(std::move(members));
}

JsonValue Parser::ParseArray() {
  ++_position;
  JsonArray elements;
  for (char token = Next(); token != ']'; token = Next()) {
    // Without this check the loop would never end, as `Next` keeps returning `End` there.
    if (token == End) return nullptr;
    if (token != ',') elements.push_back(ParseValue(token));
  }
  return elements;
}

std::optional<std::string> Parser::ParseString() {
  ++_position;
  std::string text;
  bool is_valid = true;
  while (true) {
    const std::size_t start = _position;
    while (_position < _text.size() && _text[_position] != '"' && _text[_position] != '\\') {
      ++_position;
    }
    text.append(_text, start, _position - start);
    if (_position == _text.size()) return {};
    // Steps over the quote or the backslash, so an escape is read from the letter after it.
    if (_text[_position++] == '"') break;

    const Escape escape = AppendEscaped(text, _text, _position);
    // Reading goes on to the closing quote, so that what follows the string is still found; only
    // the string itself is lost.
    if (escape == Escape::BadHexDigit) is_valid = false;
    if (escape == Escape::UnknownLetter) {
      // Skips the character as a whole, since it may take several bytes.
      _position += Util::FirstCharacter(_text.substr(_position)).size();
    }
  }
  return is_valid ? std::optional(std::move(text)) : std::nullopt;
}

JsonValue Parser::ParseNumber() {
  const std::string_view word = TakeWord();
  // 1 is an integer, 1.0 and 1e3 are doubles. A number that can't be parsed as its kind becomes
  // null; an integer isn't tried again as a double.
  if (word.find_first_of(".eE") == std::string_view::npos) {
    return Util::StringUtil::TryParseInvariant<std::int64_t>(word);
  }
  return Util::StringUtil::TryParseInvariant<double>(word);
}

// `Visit` calls the overload for the kind of value. Lists and objects call `Write` for their
// contents, so everything is appended to the one string in order.
class Writer {
 public:
  Writer(std::string& json, bool is_readable) : _json(json), _is_readable(is_readable) {}

  void Write(const JsonValue& value) { value.Visit(*this); }

  void operator()(std::monostate) { _json += "null"; }
  void operator()(bool value) { _json += value ? "true" : "false"; }
  void operator()(std::int64_t number) { _json += std::to_string(number); }
  // JSON has no text for infinity or "not a number".
  void operator()(double number) { _json += std::isfinite(number) ? ToText(number) : "null"; }
  void operator()(const Util::Decimal& number) { _json += number.ToString(); }
  void operator()(std::string_view text) { AppendQuotedAscii(_json, text); }
  void operator()(const JsonArray& list);
  void operator()(const JsonObject& object);

 private:
  void StartLine();

  std::string& _json;
  const bool _is_readable;
  std::size_t _depth = 0;
};

void Writer::operator()(const JsonArray& list) {
  _json += '[';
  for (const JsonValue& value : list) {
    // The first element is recognized by its address, so the loop has to go by reference; a copy
    // would get a comma in front.
    if (&value != &list.front()) _json += ',';
    Write(value);
  }
  _json += ']';
}

void Writer::operator()(const JsonObject& object) {
  _json += '{';
  ++_depth;
  for (const auto& [key, value] : object) {
    if (&key != &object.begin()->first) _json += ',';
    StartLine();
    (*this)(key);
    _json += _is_readable ? " : " : ":";
    Write(value);
  }
  // The depth drops before the new line, so that the closing bracket is indented like the line
  // that opened the object.
  --_depth;
  // An empty object thus gets two line breaks between its brackets in the readable form.
  if (_is_readable && object.IsEmpty()) _json += '\n';
  StartLine();
  _json += '}';
}

void Writer::StartLine() {
  if (!_is_readable) return;
  _json += '\n';
  _json.append(_depth, '\t');
}

}  // namespace

JsonValue Deserialize(std::string_view text) {
  return Parser(text).ParseValue();
}

std::string Serialize(const JsonValue& value) {
  std::string json;
  Writer(json, false).Write(value);
  return json;
}

std::string SerializeHumanReadable(const JsonValue& value) {
  std::string json;
  Writer(json, true).Write(value);
  return json;
}

}  // namespace Qorvel::Core::JsonUtil::Json
