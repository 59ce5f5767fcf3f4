#pragma once

#include <string>
#include <string_view>

namespace Engine {

// For names, keys and the like, in every language the same: only letters of ASCII have another
// case.

std::string InLowerCase(std::string_view text);
std::string InUpperCase(std::string_view text);

/// Without the white space around it.
std::string_view Trimmed(std::string_view text);

}  // namespace Engine
