#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

#include "engine/runtime/utf8.h"

namespace Qorvel::Core::Util {

using Engine::ReplacementCharacter;
using Engine::TakeCharacter;

/// The first character as it is written, or nothing when there is none.
std::string_view FirstCharacter(std::string_view text);

/// Half of a surrogate pair is appended as the replacement character.
void AppendCharacter(std::string& text, char32_t character);

/// How many 16-bit units the text takes in UTF-16: what peers and messages count positions in.
std::size_t Utf16Length(std::string_view text);

/// Whether a character goes on with this byte.
inline bool IsContinuation(char byte) {
  return (static_cast<unsigned char>(byte) & 0xC0) == 0x80;
}

inline bool IsHexDigit(char letter) {
  return (letter >= '0' && letter <= '9') || ((letter | 0x20) >= 'a' && (letter | 0x20) <= 'f');
}

/// Reads a character that is written as its 16-bit units in hexadecimal, `prefix` before each, from
/// behind the first prefix. Without four digits there, `position` stops at what isn't one.
std::optional<char32_t> ReadUnits(std::string_view text, std::size_t& position,
                                  std::string_view prefix);

/// Writes a character the same way.
void AppendUnits(std::string& text, char32_t character, std::string_view prefix,
                 std::string_view digits = "0123456789abcdef");

}  // namespace Qorvel::Core::Util
