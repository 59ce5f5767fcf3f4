#pragma once

#include <string>
#include <string_view>

namespace Qorvel::Payments {

/// Turns "DE" into "DEU". Empty when there is no such country.
std::string LongCountryCode(std::string_view two_letters);

}  // namespace Qorvel::Payments
