/*
 * Decodes one UTF-8 character at a time from the front of a view. The lead byte is removed at
 * once, the following ones only after all checks, so broken text is read again from the next byte.
 */
#include "engine/runtime/utf8.h"

#include <cstddef>

namespace Engine {

char32_t TakeCharacter(std::string_view& text) {
  const auto lead = static_cast<unsigned char>(text.front());
  text.remove_prefix(1);
  if (lead < 0x80) return lead;

  // 0x80 to 0xC1 can't begin a character.
  const std::size_t following = lead < 0xC2 ? 0 : lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : 3;
  if (following == 0 || lead > 0xF4 || text.size() < following) return ReplacementCharacter;

  // For E2 82 AC, two bytes follow: 0x02 grows to 0x82, then 0x20AC.
  char32_t character = lead & (0x3F >> following);
  for (std::size_t i = 0; i < following; ++i) {
    if ((text[i] & 0xC0) != 0x80) return ReplacementCharacter;
    character = character << 6 | (text[i] & 0x3F);
  }
  constexpr char32_t Smallest[] = {0, 0x80, 0x800, 0x10000};
  const bool is_surrogate = character >= 0xD800 && character < 0xE000;
  if (character < Smallest[following] || character > 0x10FFFF || is_surrogate) {
    return ReplacementCharacter;
  }
  text.remove_prefix(following);
  return character;
}

}  // namespace Engine
