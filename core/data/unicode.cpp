#include "core/data/unicode.h"

namespace Qorvel::Core::Util {

char32_t TakeCharacter(std::string_view& text) {
  const auto lead = static_cast<unsigned char>(text.front());
  text.remove_prefix(1);
  if (lead < 0x80) return lead;

  const std::size_t following = lead < 0xC2 ? 0 : lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : 3;
  if (following == 0 || lead > 0xF4 || text.size() < following) return ReplacementCharacter;

  char32_t character = lead & (0x3F >> following);
  for (std::size_t i = 0; i < following; ++i) {
    if (!IsContinuation(text[i])) return ReplacementCharacter;
    character = character << 6 | (text[i] & 0x3F);
  }
  constexpr char32_t smallest[] = {0, 0x80, 0x800, 0x10000};
  const bool is_surrogate = IsHighSurrogate(character) || IsLowSurrogate(character);
  if (character < smallest[following] || character > 0x10FFFF || is_surrogate) {
    return ReplacementCharacter;
  }
  text.remove_prefix(following);
  return character;
}

std::string_view FirstCharacter(std::string_view text) {
  std::string_view rest = text;
  if (!rest.empty()) TakeCharacter(rest);
  return text.substr(0, text.size() - rest.size());
}

void AppendCharacter(std::string& text, char32_t character) {
  if (IsHighSurrogate(character) || IsLowSurrogate(character)) character = ReplacementCharacter;
  if (character < 0x80) {
    text += static_cast<char>(character);
  } else if (character < 0x800) {
    text += static_cast<char>(0xC0 | character >> 6);
    text += static_cast<char>(0x80 | (character & 0x3F));
  } else if (character < 0x10000) {
    text += static_cast<char>(0xE0 | character >> 12);
    text += static_cast<char>(0x80 | (character >> 6 & 0x3F));
    text += static_cast<char>(0x80 | (character & 0x3F));
  } else {
    text += static_cast<char>(0xF0 | character >> 18);
    text += static_cast<char>(0x80 | (character >> 12 & 0x3F));
    text += static_cast<char>(0x80 | (character >> 6 & 0x3F));
    text += static_cast<char>(0x80 | (character & 0x3F));
  }
}

std::size_t Utf16Length(std::string_view text) {
  std::size_t length = 0;
  while (!text.empty()) length += TakeCharacter(text) >= 0x10000 ? 2 : 1;
  return length;
}

}  // namespace Qorvel::Core::Util
