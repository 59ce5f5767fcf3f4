#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Qorvel::Core::Util {

std::string ToBase64(std::string_view bytes);
/// Also reads the alphabet for web addresses, with and without "=" at the end. None for any other
/// text.
std::optional<std::string> FromBase64(std::string text);

}  // namespace Qorvel::Core::Util
