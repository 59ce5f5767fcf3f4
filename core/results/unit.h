#pragma once

#include <compare>
#include <functional>
#include <string>

namespace Qorvel::Core::Util {

/// The success value of results that carry nothing.
struct Unit {
  auto operator<=>(const Unit&) const = default;
  std::string ToString() const { return "()"; }
};

}  // namespace Qorvel::Core::Util

template <>
struct std::hash<Qorvel::Core::Util::Unit> {
  std::size_t operator()(Qorvel::Core::Util::Unit) const { return 0; }
};
