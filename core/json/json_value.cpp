/*
 * Converts stored JSON values to the types that callers ask for, and keeps the members of objects
 * in order with unique keys. To visits the stored value and passes it to Convert, which picks one
 * conversion at compile time and returns nothing where none fits. Objects hold a plain vector that
 * is searched from the front, so insertion order costs nothing extra but lookups grow with the
 * size. The ToString methods of values and objects call each other through InnerText to describe
 * nested data.
 */
#include "core/json/json_value.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <stdexcept>

#include "core/values/string_util.h"
#include "engine/runtime/plain_text.h"

namespace Qorvel::Core::JsonUtil {

using Util::Decimal;
using Util::StringUtil::TryParseInvariant;

namespace {

/// Rounds halves to the nearest even number.
template <std::integral T>
std::optional<T> RoundTo(double number) {
  const double whole = std::nearbyint(number);
  if (whole < static_cast<double>(std::numeric_limits<T>::min())) return {};
  // The limit is a power of two, which a double holds exactly; the largest std::int64_t would
  // round up to 2^63 and let that number through. For std::int8_t the limit is 128, so 127.4 gives
  // 127 and 127.5 gives nothing. Written with a negation, the test also turns away NaN.
  if (!(whole < std::ldexp(1, std::numeric_limits<T>::digits))) return {};
  return static_cast<T>(whole);
}

/// The ASCII character that is the whole text, or that has this number.
template <class Stored>
std::optional<char> ToCharacter(const Stored& value) {
  int code = -1;
  if constexpr (std::same_as<Stored, std::string>) {
    if (value.size() == 1) code = value[0];
  } else if constexpr (std::same_as<Stored, std::int64_t>) {
    // Negative numbers are raised to -1 before the cast, because narrowing could make them look
    // valid: -4294967231 would become 65, the letter A.
    if (value < 128) code = static_cast<int>(std::max<std::int64_t>(value, -1));
  }
  return code < 0 ? std::nullopt : std::optional(static_cast<char>(code));
}

// The order of the branches matters. A char is an arithmetic type too, so it is handled before the
// numbers, and text is parsed before everything that isn't a number is turned away. That later
// branch is where null, lists and objects end.
template <class T, class Stored>
std::optional<T> Convert(const Stored& value) {
  constexpr bool is_number = std::is_arithmetic_v<T> || std::same_as<T, Decimal>;
  constexpr bool is_from_number = std::is_arithmetic_v<Stored> || std::same_as<Stored, Decimal>;
  if constexpr (std::same_as<T, Stored>) {
    return value;
  } else if constexpr (std::same_as<T, char>) {
    return ToCharacter(value);
  } else if constexpr (is_number && std::same_as<Stored, std::string>) {
    return TryParseInvariant<T>(value);
  } else if constexpr (!is_number || !is_from_number) {
    return {};
  } else if constexpr (std::same_as<T, bool>) {
    // Compares with zero instead of rounding, so 0.5 is true.
    return value != Stored();
  } else if constexpr (std::same_as<Stored, Decimal>) {
    if constexpr (std::floating_point<T>) {
      return static_cast<T>(value.ToDouble());
    } else {
      return TryParseInvariant<T>(value.Rounded().ToString());
    }
  } else if constexpr (std::same_as<T, Decimal>) {
    if constexpr (std::floating_point<Stored>) {
      return Decimal::FromDouble(value);
    } else {
      return Decimal(value);
    }
  } else if constexpr (std::floating_point<T> || std::same_as<Stored, bool>) {
    return static_cast<T>(value);
  } else if constexpr (std::floating_point<Stored>) {
    return RoundTo<T>(value);
  } else {
    // A 300 doesn't fit std::int8_t and gives nothing. std::in_range doesn't compile for bool or
    // char, which the branches above have already taken.
    return std::in_range<T>(value) ? std::optional(static_cast<T>(value)) : std::nullopt;
  }
}

/// The text of a value inside a list or an object.
std::string InnerText(const JsonValue& value) {
  // A null's own text is empty and would leave a gap in the list, so it is spelled out here.
  return value.IsNull() ? "null" : value.ToString();
}

/// Compares each key with all before it, so this is for short objects.
bool HasRepeatedKey(const std::vector<JsonObject::Member>& members) {
  for (auto member = members.begin(); member != members.end(); ++member) {
    const auto has_its_key = [&](const auto& earlier) { return earlier.first == member->first; };
    if (std::any_of(members.begin(), member, has_its_key)) return true;
  }
  return false;
}

}  // namespace

// Widening 0.1f directly would give 0.10000000149011612. Going through its short text gives 0.1,
// and the plain widening remains for text that can't be parsed.
JsonValue::JsonValue(float number)
    : _data(TryParseInvariant<double>(ToText(number)).value_or(number)) {}

template <class T>
std::optional<T> JsonValue::To() const {
  if constexpr (std::same_as<T, std::string>) {
    // Null gives nothing, not an empty text, so that GetString can use its fallback.
    return IsNull() ? std::nullopt : std::optional(ToString());
  } else {
    return Visit([](const auto& value) { return Convert<T>(value); });
  }
}

// The body of To is visible only in this file, so a type that callers use must be listed here or
// the program won't link.
template std::optional<bool> JsonValue::To() const;
template std::optional<char> JsonValue::To() const;
template std::optional<std::int8_t> JsonValue::To() const;
template std::optional<std::int16_t> JsonValue::To() const;
template std::optional<std::int32_t> JsonValue::To() const;
template std::optional<std::int64_t> JsonValue::To() const;
template std::optional<std::uint8_t> JsonValue::To() const;
template std::optional<std::uint16_t> JsonValue::To() const;
template std::optional<std::uint32_t> JsonValue::To() const;
template std::optional<std::uint64_t> JsonValue::To() const;
template std::optional<float> JsonValue::To() const;
template std::optional<double> JsonValue::To() const;
template std::optional<Decimal> JsonValue::To() const;
template std::optional<std::string> JsonValue::To() const;
template std::optional<JsonArray> JsonValue::To() const;
template std::optional<JsonObject> JsonValue::To() const;

std::string_view JsonValue::TypeName() const {
  return Visit([]<class T>(const T&) { return JsonTypeName<T>(); });
}

std::string JsonValue::ToString() const {
  return Visit([]<class T>(const T& value) -> std::string {
    if constexpr (std::same_as<T, std::monostate>) {
      return {};
    } else if constexpr (std::same_as<T, JsonArray>) {
      return "[ " + Engine::Joined(value, ", ", InnerText) + " ]";
    } else {
      return ToText(value);
    }
  });
}

JsonObject::JsonObject(std::initializer_list<Member> members)
    : JsonObject(std::vector<Member>(members)) {}

JsonObject::JsonObject(std::vector<Member> members) {
  // With 16 members the check makes at most 120 comparisons and needs no map. Longer lists go
  // through the map below even without repeated keys.
  if (members.size() <= 16 && !HasRepeatedKey(members)) {
    _members = std::move(members);
    return;
  }
  // Maps each key to its index, which stays right when the vector grows. From a=1, b=2, a=3 comes
  // a=3, b=2.
  std::map<std::string, std::size_t> places;
  for (auto& [key, value] : members) {
    const auto [place, is_new] = places.try_emplace(key, _members.size());
    if (is_new) {
      _members.emplace_back(std::move(key), std::move(value));
    } else {
      _members[place->second].second = std::move(value);
    }
  }
}

const JsonValue* JsonObject::Find(std::string_view key) const {
  const auto member = std::ranges::find(_members, key, &Member::first);
  return member == _members.end() ? nullptr : &member->second;
}

JsonValue& JsonObject::operator[](std::string_view key) {
  const auto member = std::ranges::find(_members, key, &Member::first);
  // Adding a key can move the members in memory, so references and pointers from earlier lookups
  // may not be used after that.
  return member == _members.end() ? _members.emplace_back(key, nullptr).second : member->second;
}

void JsonObject::Remove(std::string_view key) {
  std::erase_if(_members, [key](const Member& member) { return member.first == key; });
}

const JsonObject& JsonObject::GetDictionary(std::string_view key) const {
  // Static, so the returned reference outlives the call. A value of another type gives this empty
  // object as well, which lets lookups be chained.
  static const JsonObject none;
  const JsonObject* found = Find<JsonObject>(key);
  return found ? *found : none;
}

const JsonValue& JsonObject::Require(std::string_view key) const {
  const JsonValue* value = Find(key);
  if (!value) {
    throw std::runtime_error(Format("The given dictionary does not have an entry for {0}", key));
  }
  if (value->IsNull()) {
    throw std::runtime_error(Format("The value for {0} in the dictionary was null.", key));
  }
  return *value;
}

void JsonObject::ThrowWrongType(std::string_view key, const JsonValue& value,
                                std::string_view wanted) {
  throw std::runtime_error(Format("The value for {0} is not of type {1}: {2}, actual type: {3}",
                                  key, wanted, value, value.TypeName()));
}

std::string JsonObject::ToString() const {
  const auto text_of = [](const Member& member) {
    return member.first + " = " + InnerText(member.second);
  };
  return "{ " + Engine::Joined(_members, ", ", text_of) + " }";
}

bool operator==(const JsonObject& left, const JsonObject& right) {
  // Keys are unique on both sides, so with equal counts it is enough to look up the left keys in
  // the right object.
  if (left.Count() != right.Count()) return false;
  return std::ranges::all_of(left, [&](const JsonObject::Member& member) {
    const JsonValue* other = right.Find(member.first);
    return other && *other == member.second;
  });
}

}  // namespace Qorvel::Core::JsonUtil
