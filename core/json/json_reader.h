#pragma once

#include <algorithm>
#include <array>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "core/json/json_string.h"
#include "core/json/json_value.h"
#include "core/text/enum_name.h"

namespace Qorvel::Core::JsonUtil {

/// The kinds of tokens, told apart by their first character. Flags, so that several can be expected
/// at once.
enum class JsonToken : std::uint16_t {
  Undefined = 0,
  Whitespace = 1,
  Null = 2,
  True = 4,
  False = 8,
  String = 16,
  Number = 32,
  ObjectBegin = 64,
  ObjectEnd = 128,
  ArrayBegin = 256,
  ArrayEnd = 512,
  Colon = 1024,
  Comma = 2048,
};

}  // namespace Qorvel::Core::JsonUtil

template <>
inline constexpr auto Qorvel::Core::EnumValues<Qorvel::Core::JsonUtil::JsonToken> = [] {
  using enum JsonUtil::JsonToken;
  return std::array{Undefined,   Whitespace, Null,       True,     False, String, Number,
                    ObjectBegin, ObjectEnd,  ArrayBegin, ArrayEnd, Colon, Comma};
}();

namespace Qorvel::Core::JsonUtil {

/// Reads JSON value by value. It builds no tree, and allocates memory only for texts that the
/// caller asks for:
///
///     if (!reader.ReadObjectStart()) return {};
///     while (const auto key = reader.ReadKey()) {
///       if (*key == "name") {
///         record.Name = reader.ReadString();
///       } else if (*key == "score") {
///         record.Score = reader.ReadInt().value_or(0);
///       } else {
///         reader.IgnoreObject();
///       }
///     }
///
/// Every read accepts a `null` and returns none for it. Wrong JSON throws a `ParseException`; after
/// that, the reader can't be used any more. The reader and its strings point into the text, which
/// has to stay alive. A copy of the reader can read ahead while the original stays where it is.
class JsonReader {
 public:
  explicit JsonReader(std::string_view text, std::size_t offset = 0)
      : _text(text), _position(std::min(offset, text.size())), _token_position(_position) {}

  /// False after a `null`.
  bool ReadObjectStart();
  /// None at the end of the object.
  std::optional<JsonString> ReadKey();

  /// False after a `null`.
  bool ReadArrayStart();
  /// After `ReadArrayStart`: whether there is a first element.
  bool ReadArrayInitial();
  /// After an element: whether there is another.
  bool ReadArrayNext();

  void ReadNull();
  std::optional<int> ReadInt();
  std::optional<std::int64_t> ReadLong();
  std::optional<float> ReadFloat();
  std::optional<double> ReadDouble();
  std::optional<bool> ReadBool();
  std::optional<JsonString> ReadString();

  std::optional<JsonObject> ReadDictionary();
  std::optional<JsonArray> ReadList();
  /// Reads any value. Every number becomes a double.
  JsonValue ReadObject();
  /// Skips any value.
  void IgnoreObject();

  JsonToken Peek() const;
  bool IsAtEnd() const { return SkipWhitespace() == _text.size(); }

 private:
  struct IntegerNames;
  struct Nesting;

  JsonToken TokenAt(std::size_t position) const;
  std::size_t SkipWhitespace() const;
  JsonToken Next();
  void Expect(JsonToken token, JsonToken expected) const;
  /// Reads one of the expected tokens. False when there is a `null` instead.
  bool Begin(JsonToken expected);

  // Each of these reads the rest of a value whose first token has been read already.
  JsonObject ParseMembers();
  JsonArray ParseElements();
  JsonValue ParseOther(JsonToken token);
  JsonString ParseString();
  void ParseWord(std::string_view word, const char* kind);
  bool ParseBool();
  bool ParseSign(std::string_view parser);
  double ParseNumber();
  template <std::signed_integral T>
  std::optional<T> ReadInteger(const IntegerNames& names);

  /// The character at the position, or none at the end.
  char Current() const;
  /// Whether one of the tokens, or the end of the text, is at the position.
  bool IsBefore(JsonToken tokens) const;
  void StepInNumber();
  [[noreturn]] void Fail(const std::string& message) const;

  std::string_view _text;
  std::size_t _position;
  std::size_t _token_position;
  int _depth = 0;
};

/// Reads an array, each element with `parse`. None for a `null`.
template <std::invocable<JsonReader&> Parse>
auto ParseList(JsonReader& reader, Parse parse) {
  std::optional<std::vector<std::invoke_result_t<Parse&, JsonReader&>>> list;
  if (!reader.ReadArrayStart()) return list;
  list.emplace();
  for (bool has_next = reader.ReadArrayInitial(); has_next; has_next = reader.ReadArrayNext()) {
    list->push_back(parse(reader));
  }
  return list;
}

/// Reads an object, the value of each member with `parse`. None for a `null`.
template <std::invocable<JsonReader&> Parse>
auto ParseDictionary(JsonReader& reader, Parse parse) {
  std::optional<std::map<std::string, std::invoke_result_t<Parse&, JsonReader&>>> dictionary;
  if (!reader.ReadObjectStart()) return dictionary;
  dictionary.emplace();
  while (const auto key = reader.ReadKey()) {
    dictionary->insert_or_assign(key->ToString(), parse(reader));
  }
  return dictionary;
}

}  // namespace Qorvel::Core::JsonUtil
