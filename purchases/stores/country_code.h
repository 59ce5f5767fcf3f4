#pragma once

#include <string>
#include <string_view>

namespace Qorvel::Payments {

/// "DE" is "DEU". Empty for what is no country.
std::string LongCountryCode(std::string_view two_letters);

}  // namespace Qorvel::Payments
