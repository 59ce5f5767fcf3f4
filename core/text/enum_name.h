#pragma once

#include <array>
#include <cstddef>
#include <string_view>
#include <utility>

namespace Qorvel::Core {

/// The numbers among which the names of an enumeration's members are searched: -32 to 127. An
/// enumeration with other numbers lists them beside its definition:
///
///     template <>
///     inline constexpr auto Qorvel::Core::EnumValues<Status> =
///         std::array{Status::Ok, Status::NotFound};
template <class Enum>
inline constexpr auto EnumValues = [] {
  std::array<Enum, 160> values{};
  for (int i = 0; i < 160; ++i) values[static_cast<std::size_t>(i)] = static_cast<Enum>(i - 32);
  return values;
}();

namespace Detail {

/// Clang prints a value that has a name as "Shop::Fruit::Apple", any other one as "(Shop::Fruit)7".
template <auto Value>
consteval std::string_view PrintedName() {
  const char* const end = __PRETTY_FUNCTION__ + sizeof(__PRETTY_FUNCTION__) - 2;
  const char* name = end;
  while (name[-1] != ':' && name[-1] != ')') --name;
  return name[-1] == ':' ? std::string_view(name, end) : std::string_view();
}

template <class Enum, std::size_t... Index>
consteval auto NamesOf(std::index_sequence<Index...>) {
  return std::array<std::string_view, sizeof...(Index)>{PrintedName<EnumValues<Enum>[Index]>()...};
}

template <class Enum>
inline constexpr auto EnumNames =
    NamesOf<Enum>(std::make_index_sequence<EnumValues<Enum>.size()>());

/// False while an enumeration is only declared.
template <class Enum>
inline constexpr bool HasNames = [] {
  for (const std::string_view name : EnumNames<Enum>) {
    if (!name.empty()) return true;
  }
  return false;
}();

}  // namespace Detail

/// The name of the member with this value; empty when there is none.
template <class Enum>
constexpr std::string_view EnumName(Enum value) {
  static_assert(Detail::HasNames<Enum>, "Include the header that defines this enumeration");
  for (std::size_t i = 0; i < EnumValues<Enum>.size(); ++i) {
    if (EnumValues<Enum>[i] == value) return Detail::EnumNames<Enum>[i];
  }
  return {};
}

}  // namespace Qorvel::Core
