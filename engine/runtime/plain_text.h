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

/// Takes off `text` what stands before the first of the `separators`, and that separator with it.
/// Without one it takes all.
std::string_view TakeUntil(std::string_view& text, std::string_view separators);

}  // namespace Engine
