#pragma once

#include <locale>
#include <optional>
#include <string_view>

namespace Qorvel::Core::Util::CultureUtil {

/// How people who speak a language ("en-US") write numbers and dates, for `std::ostream::imbue`.
/// None when the device doesn't know it.
std::optional<std::locale> GetCultureInfo(std::string_view language_code);

}  // namespace Qorvel::Core::Util::CultureUtil
