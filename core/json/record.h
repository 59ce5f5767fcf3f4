#pragma once

#include <concepts>
#include <cstddef>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

#include "core/json/json_value.h"
#include "core/text/enum_name.h"

/// What crosses the edge of the process is declared once, as a record: a struct that lists its
/// members. From this list it is read, written, and described for logs.
///
///     struct LoginCredentials {
///       AuthenticationMethod Type{};
///       std::optional<std::string> Identifier;
///       std::optional<std::string> Secret;
///
///       static void Members(auto& r, auto&& member) {
///         member("type", r.Type);
///         member("id", r.Identifier);
///         member("secret", r.Secret, Masked);
///       }
///     };
///
/// A third argument says how a member is written when that isn't obvious: `Masked`, `AsText`,
/// `AsName`, or a form of one's own, with
///
///     bool Read(const JsonValue& json, UtcTime& time) const;  // false when there is no value
///     JsonValue Write(UtcTime time) const;
///
/// A form goes through optionals and lists. What can't be assigned is only written, and so is what
/// stands behind `if (!member.Reads())`.
namespace Qorvel {

namespace Detail {

struct AnyMember {
  static constexpr bool Reads() { return false; }
  void operator()(const char*, auto&&, auto&&...) const {}
};

template <class T>
inline constexpr bool IsOptional = false;
template <class T>
inline constexpr bool IsOptional<std::optional<T>> = true;
template <class T>
inline constexpr bool IsList = false;
template <class T>
inline constexpr bool IsList<std::vector<T>> = true;

/// An enumeration that is written as a text lists its texts beside it, from the member 0 on:
/// `constexpr auto EnumTexts(Fruit) { return std::array{"apple", "pear"}; }`
template <class T>
concept HasEnumTexts = std::is_enum_v<T> && requires(T value) { EnumTexts(value); };

}  // namespace Detail

/// The text of a member; for a number that has none, `otherwise` or the text of the first one.
template <Detail::HasEnumTexts Enum>
constexpr const char* TextOf(Enum value, const char* otherwise = EnumTexts(Enum{}).front()) {
  const auto texts = EnumTexts(value);
  const auto index = static_cast<std::size_t>(value);
  return index < texts.size() ? texts[index] : otherwise;
}

template <class T>
concept Record = requires(T& record) { T::Members(record, Detail::AnyMember()); };

/// Written in full, and as "***" in logs.
inline constexpr struct MaskedForm {
} Masked;

/// A number, or an id, that is written as a text.
inline constexpr struct {
  template <class T>
    requires std::integral<T> || std::constructible_from<T, std::string_view>
  bool Read(const Core::JsonUtil::JsonValue& json, T& value) const {
    if constexpr (std::integral<T>) {
      const auto number = json.To<T>();
      if (number) value = *number;
      return number.has_value();
    } else {
      const auto text = json.To<std::string>();
      if (text) value = T(std::string_view(*text));
      return text.has_value();
    }
  }
  template <class T>
    requires std::integral<T> || std::constructible_from<T, std::string_view>
  Core::JsonUtil::JsonValue Write(const T& value) const {
    return Core::ToText(value);
  }
} AsText;

/// A member of an enumeration that is written by its name.
inline constexpr struct {
  template <class T>
    requires std::is_enum_v<T>
  bool Read(const Core::JsonUtil::JsonValue& json, T& value) const {
    const auto* name = json.As<std::string>();
    if (!name || name->empty()) return false;
    for (const T member : Core::EnumValues<T>) {
      if (Core::EnumName(member) != *name) continue;
      value = member;
      return true;
    }
    return false;
  }
  template <class T>
    requires std::is_enum_v<T>
  Core::JsonUtil::JsonValue Write(T value) const {
    return value;
  }
} AsName;

}  // namespace Qorvel
