#pragma once

#include <string_view>

namespace Engine {

/// What stands for text that is not valid.
inline constexpr char32_t ReplacementCharacter = 0xFFFD;

/// Takes the first character off UTF-8 text that isn't empty. A byte that belongs to no character
/// gives the replacement character.
char32_t TakeCharacter(std::string_view& text);

}  // namespace Engine
