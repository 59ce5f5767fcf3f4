#pragma once

#include <compare>
#include <string>

namespace Qorvel::Core::Util {

/// The success value of results that carry nothing.
struct Unit {
  auto operator<=>(const Unit&) const = default;
  std::string ToString() const { return "()"; }
};

}  // namespace Qorvel::Core::Util
