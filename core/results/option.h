#pragma once

#include <concepts>
#include <functional>
#include <optional>
#include <ranges>
#include <string>
#include <type_traits>
#include <utility>

#include "core/results/default_value.h"
#include "core/text/text.h"

namespace Qorvel::Core::Util {

/// A value or nothing. It can be iterated like a list with one element or none.
///
/// An empty option equals one that holds the default value. Use `IsSet` to tell them apart.
template <class T>
class Option {
 public:
  static Option Some(T value) { return Option(std::optional<T>(std::move(value))); }
  static Option None() { return {}; }
  /// Empty when the value is a null pointer.
  static Option Create(T value) {
    if constexpr (!std::is_arithmetic_v<T> && !std::is_enum_v<T> &&
                  std::is_constructible_v<bool, T>) {
      if (!value) return None();
    }
    return Some(std::move(value));
  }

  Option() = default;
  explicit Option(std::optional<T> value) : _value(std::move(value)) {}

  bool IsSet() const { return _value.has_value(); }
  bool IsEmpty() const { return !IsSet(); }
  /// The default of its type when there is none.
  const T& Value() const { return _value ? *_value : SharedDefaultValue<T>(); }
  T ValueOrElse(T fallback) const { return _value.value_or(std::move(fallback)); }

  template <std::invocable<const T&> Mapper>
  auto Map(Mapper&& mapper) const {
    using Mapped = Option<std::remove_cvref_t<std::invoke_result_t<Mapper, const T&>>>;
    return IsSet() ? Mapped::Some(std::invoke(mapper, *_value)) : Mapped::None();
  }
  /// For a mapper that returns an option itself.
  template <std::invocable<const T&> Mapper>
  auto FlatMap(Mapper&& mapper) const {
    using Mapped = std::invoke_result_t<Mapper, const T&>;
    return IsSet() ? std::invoke(mapper, *_value) : Mapped::None();
  }
  /// Looks the value up in a map.
  template <class Map>
  auto FlatLookup(const Map& map) const {
    using Found = Option<typename Map::mapped_type>;
    if (!IsSet()) return Found::None();
    const auto found = map.find(*_value);
    return found == map.end() ? Found::None() : Found::Some(found->second);
  }

  bool Exists(std::predicate<const T&> auto&& predicate) const {
    return IsSet() && std::invoke(predicate, *_value);
  }
  Option Filter(std::predicate<const T&> auto&& predicate) const {
    return Exists(predicate) ? *this : None();
  }
  bool Contains(const T& value) const { return _value == value; }

  const T* begin() const { return _value ? &*_value : nullptr; }
  const T* end() const { return _value ? &*_value + 1 : nullptr; }

  std::string ToString() const { return IsSet() ? Format("Some({0})", *_value) : "None"; }

  friend bool operator==(const Option& left, const Option& right) {
    return left.Value() == right.Value();
  }

 private:
  std::optional<T> _value;
};

/// `options | Flatten`: the values of the options that have one.
inline constexpr auto Flatten = std::views::join;

/// The same for pairs of a key and an option: pairs of a key and a value.
inline constexpr auto FlattenValues =
    std::views::filter([](const auto& pair) { return pair.second.IsSet(); }) |
    std::views::transform(
        [](const auto& pair) { return std::pair(pair.first, pair.second.Value()); });

/// The first element, unless there is none or it is a null pointer.
template <std::ranges::input_range Range>
auto FirstOption(Range&& range) {
  using First = Option<std::ranges::range_value_t<Range>>;
  const auto first = std::ranges::begin(range);
  return first == std::ranges::end(range) ? First::None() : First::Create(*first);
}

}  // namespace Qorvel::Core::Util

template <class T>
struct std::hash<Qorvel::Core::Util::Option<T>> {
  std::size_t operator()(const Qorvel::Core::Util::Option<T>& option) const {
    return std::hash<T>()(option.Value());
  }
};
