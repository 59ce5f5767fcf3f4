#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

#include "engine/runtime/utf8.h"

namespace Qorvel::Core::Util {

using Engine::ReplacementCharacter;
using Engine::TakeCharacter;

/// The bytes of the first character; empty when the text is.
std::string_view FirstCharacter(std::string_view text);

/// Half of a surrogate pair is appended as the replacement character.
void AppendCharacter(std::string& text, char32_t character);

/// Also of letters outside ASCII, in any language.
std::string ToUpper(std::string_view text);

/// How many 16-bit units the text takes in UTF-16: what peers and messages count positions in.
std::size_t Utf16Length(std::string_view text);

/// Whether this byte continues a character, so that none begins with it.
inline bool IsContinuation(char byte) {
  return (static_cast<unsigned char>(byte) & 0xC0) == 0x80;
}

inline bool IsHexDigit(char letter) {
  return (letter >= '0' && letter <= '9') || ((letter | 0x20) >= 'a' && (letter | 0x20) <= 'f');
}

/// Reads a character that is written as hexadecimal 16-bit units, each after a `prefix`. `position`
/// is just after the first prefix. When four digits are missing there, it stops at the first
/// character that isn't a digit.
std::optional<char32_t> ReadUnits(std::string_view text, std::size_t& position,
                                  std::string_view prefix);

/// Writes a character the same way.
void AppendUnits(std::string& text, char32_t character, std::string_view prefix,
                 std::string_view digits = "0123456789abcdef");

}  // namespace Qorvel::Core::Util
