#pragma once

#include <string_view>

namespace Engine {

/// Takes the place of invalid text.
inline constexpr char32_t ReplacementCharacter = 0xFFFD;

/// Removes the first character from UTF-8 text, which must not be empty, and returns it. An invalid
/// byte becomes the replacement character.
char32_t TakeCharacter(std::string_view& text);

}  // namespace Engine
