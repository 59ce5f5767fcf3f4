/*
 * Turns a code such as "en-US" into the locale name "en_US.UTF-8", and gives none when the
 * standard library throws for that name.
 */
#include "core/text/culture_util.h"

#include <algorithm>
#include <stdexcept>
#include <string>

namespace Qorvel::Core::Util::CultureUtil {

std::optional<std::locale> GetCultureInfo(std::string_view language_code) {
  std::string name(language_code);
  std::ranges::replace(name, '-', '_');
  try {
    return std::locale(name + ".UTF-8");
  } catch (const std::runtime_error&) {
    return {};
  }
}

}  // namespace Qorvel::Core::Util::CultureUtil
