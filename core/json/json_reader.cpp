/*
 * Reads JSON directly from the text, one token at a time. `Next` skips whitespace, notes where the
 * token starts and steps over its first byte; that byte alone decides the kind of token, and a
 * parse function then reads the rest. Callers have to read or skip each value before they ask for
 * the next key or element. Errors go through `Fail`, which takes the place from the same two
 * positions.
 */
#include "core/json/json_reader.h"

#include <charconv>
#include <cmath>

#include "core/json/parse_exception.h"
#include "core/text/enum_utils.h"
#include "core/text/text.h"
#include "core/text/unicode.h"
#include "engine/runtime/plain_text.h"

namespace Qorvel::Core::JsonUtil {

namespace {

constexpr JsonToken operator|(JsonToken left, JsonToken right) {
  return static_cast<JsonToken>(static_cast<int>(left) | static_cast<int>(right));
}

constexpr bool IsOneOf(JsonToken token, JsonToken tokens) {
  return (static_cast<int>(token) & static_cast<int>(tokens)) != 0;
}

// What may follow a lone 0. It is narrower than `WordEnd`, which applies after other numbers.
constexpr JsonToken NumberEnd =
    JsonToken::Whitespace | JsonToken::ObjectEnd | JsonToken::ArrayEnd | JsonToken::Comma;
constexpr JsonToken WordEnd = NumberEnd | JsonToken::ObjectBegin | JsonToken::ArrayBegin |
                              JsonToken::Colon | JsonToken::String;

/// The token that each byte can begin.
constexpr std::array<JsonToken, 256> Tokens = [] {
  // Bytes that aren't set below stay `Undefined`, among them all from 0x80 on; `TokenAt` handles
  // the whitespace among those.
  std::array<JsonToken, 256> tokens{};
  const auto set = [&](std::string_view letters, JsonToken token) {
    // The letters are taken as unsigned, since a negative `char` would index before the array.
    for (const unsigned char letter : letters) tokens[letter] = token;
  };
  set(" \t\n\v\f\r", JsonToken::Whitespace);
  set("-0123456789", JsonToken::Number);
  set("n", JsonToken::Null);
  set("t", JsonToken::True);
  set("f", JsonToken::False);
  set("\"", JsonToken::String);
  set("{", JsonToken::ObjectBegin);
  set("}", JsonToken::ObjectEnd);
  set("[", JsonToken::ArrayBegin);
  set("]", JsonToken::ArrayEnd);
  set(":", JsonToken::Colon);
  set(",", JsonToken::Comma);
  return tokens;
}();

std::string NamesOf(JsonToken tokens) {
  const std::string names = Engine::Joined(Util::GetFlags(tokens), ", ", EnumName<JsonToken>);
  return names.empty() ? "Undefined" : names;
}

bool IsDigit(char letter) {
  return letter >= '0' && letter <= '9';
}

// The table covers the exponents from -128 to 127, so -2 is found at place 126. Others are
// computed by `std::pow`, which gives infinity or 0 at the extremes.
double PowerOfTen(std::int64_t exponent) {
  constexpr int Smallest = -128;
  static const auto powers = [] {
    std::array<double, 256> all{};
    for (int i = 0; i < 256; ++i) all[i] = std::pow(10.0, i + Smallest);
    return all;
  }();
  const std::int64_t place = exponent - Smallest;
  return place >= 0 && place < 256 ? powers[place] : std::pow(10.0, exponent);
}

}  // namespace

// Counts one level of nesting for as long as it lives, so the depth also falls when an exception
// passes through. When the constructor itself throws, the destructor doesn't run and the depth
// stays raised, but the reader is finished by then anyway.
struct JsonReader::Nesting {
  explicit Nesting(JsonReader& reader) : depth(reader._depth) {
    if (++depth > MaxJsonDepth) reader.Fail("Nested too deeply");
  }
  ~Nesting() { --depth; }
  int& depth;
};

/// The name of an integer type in error messages.
struct JsonReader::IntegerNames {
  std::string_view parser;
  std::string_view value;
  std::string_view type;
};

bool JsonReader::ReadObjectStart() {
  return Begin(JsonToken::ObjectBegin);
}

// The comma is optional, so `{,"a":1 "b":2}` gives two members. After a comma a key has to follow,
// so `{"a":1,}` fails.
std::optional<JsonString> JsonReader::ReadKey() {
  JsonToken token = Next();
  if (token == JsonToken::ObjectEnd) return {};
  if (token == JsonToken::Comma) token = Next();
  Expect(token, JsonToken::String);
  const JsonString key = ParseString();
  Expect(Next(), JsonToken::Colon);
  return key;
}

bool JsonReader::ReadArrayStart() {
  return Begin(JsonToken::ArrayBegin);
}

// Only the bracket of an empty list is consumed. Otherwise the first element stays in place for
// the caller to read.
bool JsonReader::ReadArrayInitial() {
  if (Peek() != JsonToken::ArrayEnd) return true;
  Next();
  return false;
}

bool JsonReader::ReadArrayNext() {
  const JsonToken token = Next();
  Expect(token, JsonToken::ArrayEnd | JsonToken::Comma);
  return token == JsonToken::Comma;
}

void JsonReader::ReadNull() {
  Expect(Next(), JsonToken::Null);
  ParseWord("null", "null");
}

std::optional<int> JsonReader::ReadInt() {
  return ReadInteger<int>({"ParseInt failed. ", "an int value", "int"});
}

std::optional<std::int64_t> JsonReader::ReadLong() {
  return ReadInteger<std::int64_t>({"ParseLong failed. ", "a long value", "long"});
}

std::optional<float> JsonReader::ReadFloat() {
  const auto number = ReadDouble();
  return number ? std::optional(static_cast<float>(*number)) : std::nullopt;
}

std::optional<double> JsonReader::ReadDouble() {
  return Begin(JsonToken::Number) ? std::optional(ParseNumber()) : std::nullopt;
}

std::optional<bool> JsonReader::ReadBool() {
  if (!Begin(JsonToken::True | JsonToken::False)) return {};
  return ParseBool();
}

std::optional<JsonString> JsonReader::ReadString() {
  return Begin(JsonToken::String) ? std::optional(ParseString()) : std::nullopt;
}

std::optional<JsonObject> JsonReader::ReadDictionary() {
  return ReadObjectStart() ? std::optional(ParseMembers()) : std::nullopt;
}

std::optional<JsonArray> JsonReader::ReadList() {
  return ReadArrayStart() ? std::optional(ParseElements()) : std::nullopt;
}

JsonValue JsonReader::ReadObject() {
  switch (const JsonToken token = Next()) {
    case JsonToken::String:
      return ParseString().ToString();
    case JsonToken::ObjectBegin:
      return ParseMembers();
    case JsonToken::ArrayBegin:
      return ParseElements();
    default:
      return ParseOther(token);
  }
}

// Strings are only searched for their end, so a wrong escape in a skipped value isn't noticed.
// Numbers and words are checked as in a normal read.
void JsonReader::IgnoreObject() {
  const JsonToken token = Next();
  if (token == JsonToken::String) {
    ParseString();
  } else if (token == JsonToken::ObjectBegin) {
    // Skipping recurses like reading does, so it needs the same limit to protect the stack.
    const Nesting nesting(*this);
    while (ReadKey()) IgnoreObject();
  } else if (token == JsonToken::ArrayBegin) {
    const Nesting nesting(*this);
    for (bool has_next = ReadArrayInitial(); has_next; has_next = ReadArrayNext()) IgnoreObject();
  } else {
    ParseOther(token);
  }
}

JsonObject JsonReader::ParseMembers() {
  const Nesting nesting(*this);
  std::vector<JsonObject::Member> members;
  while (const auto key = ReadKey()) {
    // The key is decoded before its value is read, so a wrong escape in it is reported first.
    // Repeated keys are all handed to `JsonObject` in their order.
    std::string name = key->ToString();
    members.emplace_back(std::move(name), ReadObject());
  }
  return JsonObject(std::move(members));
}

JsonArray JsonReader::ParseElements() {
  const Nesting nesting(*this);
  JsonArray elements;
  for (bool has_next = ReadArrayInitial(); has_next; has_next = ReadArrayNext()) {
    elements.push_back(ReadObject());
  }
  return elements;
}

JsonValue JsonReader::ParseOther(JsonToken token) {
  switch (token) {
    case JsonToken::Null:
      ParseWord("null", "null");
      return nullptr;
    case JsonToken::True:
    case JsonToken::False:
      return ParseBool();
    case JsonToken::Number:
      return ParseNumber();
    // Also reached for a bracket after a comma: `[1,]` asks for another element and finds
    // `ArrayEnd`.
    default:
      Fail(Format("Unexpected token: {0}", token));
  }
}

JsonToken JsonReader::Peek() const {
  const std::size_t position = SkipWhitespace();
  if (position == _text.size()) Fail("Cannot peek token");
  return TokenAt(position);
}

// The position has to be within the text. U+0085 and U+00A0 count as whitespace too and take two
// bytes each, which is why `SkipWhitespace` steps by 2 over them.
JsonToken JsonReader::TokenAt(std::size_t position) const {
  const auto byte = static_cast<unsigned char>(_text[position]);
  if (byte >= 0x80) {
    const std::string_view character = _text.substr(position, 2);
    if (character == "\u0085" || character == "\u00A0") return JsonToken::Whitespace;
  }
  return Tokens[byte];
}

std::size_t JsonReader::SkipWhitespace() const {
  std::size_t position = _position;
  while (position < _text.size() && TokenAt(position) == JsonToken::Whitespace) {
    position += static_cast<unsigned char>(_text[position]) < 0x80 ? 1 : 2;
  }
  return position;
}

// Afterwards the position is one byte into the token. That suits strings, which go on after their
// quote; numbers and words start again from `_token_position`.
JsonToken JsonReader::Next() {
  _position = SkipWhitespace();
  if (_position == _text.size()) Fail("Cannot get token");
  _token_position = _position;
  return TokenAt(_position++);
}

void JsonReader::Expect(JsonToken token, JsonToken expected) const {
  if (IsOneOf(token, expected)) return;
  Fail(Format("Unexpected token '{0}' expected '{1}'", token, NamesOf(expected)));
}

// Null is always accepted beside the expected tokens and is consumed whole, which is how the
// nullable reads find out that there is no value.
bool JsonReader::Begin(JsonToken expected) {
  const JsonToken token = Next();
  Expect(token, expected | JsonToken::Null);
  if (token != JsonToken::Null) return true;
  ParseWord("null", "null");
  return false;
}

// So far only the first letter is known, so the whole word is compared from the start of the
// token. The place in the message counts UTF-16 units: in `["😀",tru]` the word is at byte 8 but
// reported at 6.
void JsonReader::ParseWord(std::string_view word, const char* kind) {
  if (_text.substr(_token_position, word.size()) != word) {
    Fail(Format("Unexpected string when {0} expected at '{1}'", kind,
                Util::Utf16Length(_text.substr(0, _token_position))));
  }
  _position = _token_position + word.size();
}

bool JsonReader::ParseBool() {
  const bool value = _text[_token_position] == 't';
  ParseWord(value ? "true" : "false", "bool");
  return value;
}

// Finds the closing quote without decoding anything; the result is a view between the quotes, and
// escapes are examined when it is used.
JsonString JsonReader::ParseString() {
  const std::size_t start = _position;
  while (_position < _text.size()) {
    const char letter = _text[_position++];
    if (letter == '"') return JsonString(_text, start, _position - 1 - start);
    // Skips the escaped character, so that `\"` doesn't end the string. After a backslash at the
    // very end the position lies one past the text, which `Fail` allows for.
    if (letter == '\\') ++_position;
  }
  Fail(start == _text.size() ? "Dummy input string" : "Unbalanced input string");
}

// The 0 at the end is neither a digit, a sign nor a point, so the number loops stop there without
// a check of their own.
char JsonReader::Current() const {
  return _position < _text.size() ? _text[_position] : '\0';
}

bool JsonReader::IsBefore(JsonToken tokens) const {
  return _position == _text.size() || IsOneOf(TokenAt(_position), tokens);
}

// Goes back to the first character of the number and steps over a minus, which a digit has to
// follow.
bool JsonReader::ParseSign(std::string_view parser) {
  _position = _token_position;
  if (Current() != '-') return false;
  ++_position;
  if (_position == _text.size()) Fail("Unexpected end of json after the '-' sign");
  if (!IsDigit(Current())) {
    Fail(Format("{0}Invalid char '{1}' immediately after a sign char", parser,
                Util::FirstCharacter(_text.substr(_position))));
  }
  return true;
}

template <std::signed_integral T>
std::optional<T> JsonReader::ReadInteger(const IntegerNames& names) {
  if (!Begin(JsonToken::Number)) return {};
  ParseSign(names.parser);
  if (Current() == '0') {
    ++_position;
    if (IsBefore(NumberEnd)) return 0;
    Fail(Format("Leading 0 is detected while parsing {0}", names.value));
  }
  T value = 0;
  // Parsing starts at the minus rather than after it, so that the smallest value, such as
  // -2147483648, fits without being negated.
  const char* const start = _text.data() + _token_position;
  const auto [end, error] = std::from_chars(start, _text.data() + _text.size(), value);
  // Set before the error is checked: on overflow `end` is behind the last digit, so the error
  // shows the whole number.
  _position = static_cast<std::size_t>(end - _text.data());
  if (error != std::errc()) {
    Fail(Format("The number exceeds the range of {0} type", names.type));
  }
  // In 1.5 parsing ends at the point, which is refused here instead of being cut off.
  if (!IsBefore(WordEnd)) {
    Fail(Format("Unexpected character after {0} number", names.type));
  }
  return value;
}

double JsonReader::ParseNumber() {
  const bool is_negative = ParseSign("");
  if (Current() == '0') {
    ++_position;
    if (IsBefore(NumberEnd)) return 0;
    // After a leading 0 only a fraction may follow, so both 01 and 0e5 fail.
    if (Current() != '.') Fail("Leading 0 is detected while parsing a number");
  }

  // The digits on both sides of the point are gathered as one whole number and scaled once at the
  // end. The last bit can differ from the nearest double: 0.3 becomes 3 times 0.1, which is
  // 0.30000000000000004.
  double number = 0;
  const auto parse_digits = [&] {
    const std::size_t start = _position;
    for (; IsDigit(Current()); ++_position) number = 10 * number + (Current() - '0');
    return static_cast<std::int64_t>(_position - start);
  };
  parse_digits();
  std::int64_t places = 0;
  if (Current() == '.') {
    StepInNumber();
    places = parse_digits();
  }

  std::int64_t exponent = 0;
  if (Current() == 'e' || Current() == 'E') {
    StepInNumber();
    const bool is_small = Current() == '-';
    if (is_small) StepInNumber();
    // Not an alternative to the minus, so `1e-+5` is read as 1e-5.
    if (Current() == '+') StepInNumber();
    for (; IsDigit(Current()); ++_position) {
      constexpr std::int64_t Enough = 1'000'000'000;
      // Further digits are passed over but no longer counted. The exponent stays below
      // 10'000'000'000, so it can't overflow, and it is already far beyond the range of a double.
      if (exponent < Enough) exponent = 10 * exponent + (Current() - '0');
    }
    if (is_small) exponent = -exponent;
  }

  if (!IsBefore(WordEnd)) Fail("Unexpected character after number");
  // For 12.25 the digits give 1225 with 2 places, which are multiplied by 10 to the power of -2.
  // In 1.5e1 the places and the exponent cancel out, and 15 stays exact.
  if (exponent != places) number *= PowerOfTen(exponent - places);
  if (std::isnan(number)) number = 0;  // 0 with a huge exponent
  return is_negative ? -number : number;
}

// Something has to follow, but not necessarily a digit: `1e` at the end of the text fails, while
// `1e,` gives 1.
void JsonReader::StepInNumber() {
  ++_position;
  if (_position == _text.size()) Fail("Unexpected end of json in a number");
}

void JsonReader::Fail(const std::string& message) const {
  // Moves on to the end of a character that was entered by only one byte, so that neither the
  // token nor the context is cut inside it.
  std::size_t position = std::min(_position, _text.size());
  while (position < _text.size() && Util::IsContinuation(_text[position])) ++position;
  constexpr std::size_t ContextSize = 32;
  throw ParseException(message, TextLocation(_text, position, ContextSize),
                       std::string(_text.substr(_token_position, position - _token_position)));
}

}  // namespace Qorvel::Core::JsonUtil
