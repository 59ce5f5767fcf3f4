#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

#include "core/text/text.h"
#include "core/values/decimal.h"

namespace Qorvel::Core::JsonUtil {

class JsonValue;
using JsonArray = std::vector<JsonValue>;

/// How deeply lists and objects may be nested in text from outside.
inline constexpr int MaxJsonDepth = 512;

/// The members of a JSON object, in the order they came, each key once.
///
///     const int score = reply.GetDictionary("player").GetInt("score");
///     for (const auto& [key, value] : reply) ...
///
/// Getters convert what they find: "42", 42.0 and 42 are the same integer. They return the fallback
/// when the value is missing, null or can't be converted. The `OrThrow` forms throw a
/// `std::runtime_error` instead, which says what is wrong.
class JsonObject {
 public:
  using Member = std::pair<std::string, JsonValue>;

  JsonObject() = default;
  /// A key that comes again keeps its first place and its last value.
  explicit JsonObject(std::vector<Member> members);
  JsonObject(std::initializer_list<Member> members);

  auto begin() const { return _members.begin(); }
  auto end() const { return _members.end(); }
  std::size_t Count() const;
  bool IsEmpty() const { return Count() == 0; }

  /// Adds the key, with a null, if it isn't there.
  JsonValue& operator[](std::string_view key);
  void Remove(std::string_view key);

  /// The value that is stored under the key; null when there is none.
  const JsonValue* Find(std::string_view key) const;
  template <class T>
  const T* Find(std::string_view key) const;

  template <class T>
  std::optional<T> Get(std::string_view key) const;
  int GetInt(std::string_view key, int fallback = 0) const {
    return Get<int>(key).value_or(fallback);
  }
  std::int64_t GetLong(std::string_view key, std::int64_t fallback = 0) const {
    return Get<std::int64_t>(key).value_or(fallback);
  }
  float GetFloat(std::string_view key, float fallback = 0) const {
    return Get<float>(key).value_or(fallback);
  }
  double GetDouble(std::string_view key, double fallback = 0) const {
    return Get<double>(key).value_or(fallback);
  }
  Util::Decimal GetDecimal(std::string_view key, Util::Decimal fallback = {}) const {
    return Get<Util::Decimal>(key).value_or(fallback);
  }
  bool GetBool(std::string_view key, bool fallback = false) const {
    return Get<bool>(key).value_or(fallback);
  }
  std::string GetString(std::string_view key, std::string fallback = {}) const {
    return Get<std::string>(key).value_or(std::move(fallback));
  }
  /// Empty when it is missing.
  const JsonObject& GetDictionary(std::string_view key) const;
  /// Leaves out elements that can't be read as a `T`.
  template <class T>
  std::vector<T> GetList(std::string_view key) const;

  template <class T>
  T GetOrThrow(std::string_view key) const;
  /// The stored value itself, not a copy.
  template <class T>
  const T& GetObjectOrThrow(std::string_view key) const;
  template <class T>
  std::vector<T> GetListOrThrow(std::string_view key) const;

  /// For people: "{ key = value, list = [ 1, 2 ] }".
  std::string ToString() const;

  /// The same values under the same keys, in any order.
  friend bool operator==(const JsonObject& left, const JsonObject& right);

 private:
  const JsonValue& Require(std::string_view key) const;
  [[noreturn]] static void ThrowWrongType(std::string_view key, const JsonValue& value,
                                          std::string_view wanted);

  std::vector<Member> _members;
};

/// What JSON can say: null, a flag, a number, a text, a list or an object.
class JsonValue {
 public:
  JsonValue(std::nullptr_t = nullptr) {}
  template <std::integral T>
  JsonValue(T value);
  JsonValue(double number) : _data(number) {}
  /// Keeps the 7 digits that are exact in a `float`.
  JsonValue(float number);
  JsonValue(Util::Decimal number) : _data(number) {}
  JsonValue(std::string text) : _data(std::move(text)) {}
  JsonValue(std::string_view text) : _data(std::string(text)) {}
  JsonValue(const char* text) : _data(std::string(text)) {}
  JsonValue(JsonArray list) : _data(std::move(list)) {}
  JsonValue(JsonObject object) : _data(std::move(object)) {}
  template <class T>
  JsonValue(const std::vector<T>& list) : _data(JsonArray(list.begin(), list.end())) {}
  template <class Key, class T>
  JsonValue(const std::map<Key, T>& dictionary);
  template <class T>
  JsonValue(std::optional<T> value) {
    if (value) *this = JsonValue(*std::move(value));
  }
  /// Stores the name of an enumeration's member, or the text that `ToString` gives.
  template <class T>
    requires std::is_enum_v<T> || requires(const T& value) { value.ToString(); }
  JsonValue(const T& value) : _data(ToText(value)) {}

  bool IsNull() const { return std::holds_alternative<std::monostate>(_data); }
  /// What it is, for messages: "list".
  std::string_view TypeName() const;

  /// What is stored, in place: a `bool`, `std::int64_t`, `double`, `Util::Decimal`, `std::string`,
  /// `JsonArray` or `JsonObject`. None when it is something else.
  template <class T>
  const T* As() const {
    return std::get_if<T>(&_data);
  }
  template <class T>
  T* As() {
    return std::get_if<T>(&_data);
  }

  /// Calls the visitor with what is stored, a `std::monostate` for null.
  template <class Visitor>
  decltype(auto) Visit(Visitor&& visitor) const {
    return std::visit(std::forward<Visitor>(visitor), _data);
  }

  /// The value as one of these, an integer of any width or a `float`, converted where that makes
  /// sense: 2.5 is 2, 3.5 is 4, true is 1 and "42" is 42. None when it is null or doesn't fit.
  template <class T>
  std::optional<T> To() const;

  /// For people: a text as it is, null as nothing.
  std::string ToString() const;

  bool operator==(const JsonValue& other) const = default;

 private:
  std::variant<std::monostate, bool, std::int64_t, double, Util::Decimal, std::string, JsonArray,
               JsonObject>
      _data;
};

template <class T>
constexpr std::string_view JsonTypeName() {
  if (std::same_as<T, bool>) return "bool";
  if (std::integral<T>) return "integer";
  if (std::floating_point<T>) return "double";
  if (std::same_as<T, Util::Decimal>) return "decimal";
  if (std::same_as<T, std::string>) return "string";
  if (std::same_as<T, JsonArray>) return "list";
  if (std::same_as<T, JsonObject>) return "dictionary";
  return "null";
}

template <std::integral T>
JsonValue::JsonValue(T value) {
  if constexpr (std::same_as<T, bool>) {
    _data = value;
  } else if constexpr (std::same_as<T, char>) {
    _data = std::string(1, value);
  } else if (std::in_range<std::int64_t>(value)) {
    _data = static_cast<std::int64_t>(value);
  } else {
    _data = Util::Decimal(value);
  }
}

template <class Key, class T>
JsonValue::JsonValue(const std::map<Key, T>& dictionary) {
  std::vector<JsonObject::Member> members;
  for (const auto& [key, value] : dictionary) members.emplace_back(ToText(key), value);
  _data = JsonObject(std::move(members));
}

inline std::size_t JsonObject::Count() const {
  return _members.size();
}

template <class T>
const T* JsonObject::Find(std::string_view key) const {
  const JsonValue* value = Find(key);
  return value ? value->As<T>() : nullptr;
}

template <class T>
std::optional<T> JsonObject::Get(std::string_view key) const {
  const JsonValue* value = Find(key);
  return value ? value->To<T>() : std::nullopt;
}

template <class T>
std::vector<T> JsonObject::GetList(std::string_view key) const {
  std::vector<T> list;
  if (const auto* values = Find<JsonArray>(key)) {
    for (const JsonValue& value : *values) {
      if (auto element = value.To<T>()) list.push_back(*std::move(element));
    }
  }
  return list;
}

template <class T>
T JsonObject::GetOrThrow(std::string_view key) const {
  const JsonValue& value = Require(key);
  auto wanted = value.To<T>();
  if (!wanted) ThrowWrongType(key, value, JsonTypeName<T>());
  return *std::move(wanted);
}

template <class T>
const T& JsonObject::GetObjectOrThrow(std::string_view key) const {
  const JsonValue& value = Require(key);
  const T* wanted = value.As<T>();
  if (!wanted) ThrowWrongType(key, value, JsonTypeName<T>());
  return *wanted;
}

template <class T>
std::vector<T> JsonObject::GetListOrThrow(std::string_view key) const {
  std::vector<T> list;
  for (const JsonValue& value : GetObjectOrThrow<JsonArray>(key)) {
    auto element = value.To<T>();
    if (!element) ThrowWrongType(key, value, JsonTypeName<T>());
    list.push_back(*std::move(element));
  }
  return list;
}

}  // namespace Qorvel::Core::JsonUtil
