#pragma once

#include <bit>
#include <type_traits>
#include <vector>

#include "core/text/enum_name.h"

namespace Qorvel::Core::Util {

/// The flags that are set in `value`, in the order of the enumeration. The member that is 0, and
/// members that combine several bits, are left out unless they are asked for.
template <class Enum>
std::vector<Enum> GetFlags(Enum value, bool include_zero = false, bool include_unions = false) {
  using Bits = std::make_unsigned_t<std::underlying_type_t<Enum>>;
  std::vector<Enum> flags;
  for (const Enum member : EnumValues<Enum>) {
    const auto bits = static_cast<Bits>(member);
    const bool is_wanted = bits == 0 ? include_zero : include_unions || std::has_single_bit(bits);
    const bool is_set = (static_cast<Bits>(value) & bits) == bits;
    if (is_wanted && is_set && !EnumName(member).empty()) flags.push_back(member);
  }
  return flags;
}

}  // namespace Qorvel::Core::Util
