#pragma once

#include <concepts>
#include <functional>
#include <string>
#include <utility>
#include <variant>

#include "core/text/text.h"

namespace Qorvel::Core::Util {

/// Holds one of two values, such as the payload of a reply or its error, and knows which.
template <class TLeft, class TRight>
class Either {
 public:
  static Either Left(TLeft value) { return Either(std::in_place_index<0>, std::move(value)); }
  static Either Right(TRight value) { return Either(std::in_place_index<1>, std::move(value)); }

  /// When the two types differ, the value alone says which side it is.
  template <std::convertible_to<std::variant<TLeft, TRight>> T>
  Either(T&& value) : _value(std::forward<T>(value)) {}

  /// Calls the function for the side that it holds, and returns the result.
  template <class OnLeft, class OnRight>
  decltype(auto) Match(OnLeft&& on_left, OnRight&& on_right) const {
    return _value.index() == 0 ? std::invoke(on_left, std::get<0>(_value))
                               : std::invoke(on_right, std::get<1>(_value));
  }

  std::string ToString() const {
    return Match([](const TLeft& left) { return Format("Either(Left({0}))", left); },
                 [](const TRight& right) { return Format("Either(Right({0}))", right); });
  }

  bool operator==(const Either&) const = default;

 private:
  template <std::size_t Side, class T>
  Either(std::in_place_index_t<Side> side, T&& value) : _value(side, std::forward<T>(value)) {}

  std::variant<TLeft, TRight> _value;
};

}  // namespace Qorvel::Core::Util

template <class TLeft, class TRight>
struct std::hash<Qorvel::Core::Util::Either<TLeft, TRight>> {
  std::size_t operator()(const Qorvel::Core::Util::Either<TLeft, TRight>& either) const {
    return either.Match(std::hash<TLeft>(), std::hash<TRight>());
  }
};
