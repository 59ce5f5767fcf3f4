/*
 * Converts between UTF-8, code points and 16-bit units written as hexadecimal digits. Functions
 * that walk a text let TakeCharacter shorten their view until it is empty. ReadUnits and
 * AppendUnits mirror each other: a character from 0x10000 up is written as two units, a surrogate
 * pair, and read back as one.
 */
#include "core/text/unicode.h"

#include <clocale>
#include <cwctype>

namespace Qorvel::Core::Util {

namespace {

bool IsHighSurrogate(char32_t unit) {
  return unit >= 0xD800 && unit < 0xDC00;
}

bool IsLowSurrogate(char32_t unit) {
  return unit >= 0xDC00 && unit < 0xE000;
}

bool IsSurrogate(char32_t unit) {
  return IsHighSurrogate(unit) || IsLowSurrogate(unit);
}

std::optional<char32_t> ReadUnit(std::string_view text, std::size_t& position) {
  char32_t unit = 0;
  // The caller's position moves with each digit, so after a failure it already stands at the
  // character that is wrong, or at the end.
  for (const std::size_t end = position + 4; position < end; ++position) {
    if (position >= text.size() || !IsHexDigit(text[position])) return {};
    const char digit = text[position];
    // Setting the bit 0x20 turns "A" to "F" into lower case, so one subtraction serves both cases.
    unit = unit << 4 | (digit <= '9' ? digit - '0' : (digit | 0x20) - 'a' + 10);
  }
  return unit;
}

}  // namespace

std::string_view FirstCharacter(std::string_view text) {
  std::string_view rest = text;
  // Shortens a copy of the view; what the copy has lost is the size of the first character.
  if (!rest.empty()) TakeCharacter(rest);
  return text.substr(0, text.size() - rest.size());
}

void AppendCharacter(std::string& text, char32_t character) {
  if (IsSurrogate(character)) character = ReplacementCharacter;
  if (character < 0x80) {
    text += static_cast<char>(character);
  } else if (character < 0x800) {
    // The first byte holds the high bits and each later byte holds six more: 0xE9 becomes C3 A9.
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

std::string ToUpper(std::string_view text) {
  // Made once and kept for the life of the program. Where the system lacks this locale it is null,
  // and the current locale decides about letters.
  static const locale_t all_letters = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  std::string upper;
  while (!text.empty()) {
    const auto letter = static_cast<wint_t>(TakeCharacter(text));
    AppendCharacter(upper, all_letters ? towupper_l(letter, all_letters) : towupper(letter));
  }
  return upper;
}

std::size_t Utf16Length(std::string_view text) {
  std::size_t length = 0;
  while (!text.empty()) length += TakeCharacter(text) >= 0x10000 ? 2 : 1;
  return length;
}

std::optional<char32_t> ReadUnits(std::string_view text, std::size_t& position,
                                  std::string_view prefix) {
  const auto unit = ReadUnit(text, position);
  // A unit that starts no pair is returned as it is, even half of a pair; AppendCharacter later
  // replaces such a half.
  if (!unit || !IsHighSurrogate(*unit) || !text.substr(position).starts_with(prefix)) return unit;
  std::size_t after = position + prefix.size();
  const auto low = ReadUnit(text, after);
  // The position still stands behind the first unit, so the second is left for the next read.
  if (!low || !IsLowSurrogate(*low)) return unit;
  position = after;
  // Each half carries ten bits: D83D and DE00 give 0x10000 + 0xF400 + 0x200 = 0x1F600.
  return 0x10000 + ((*unit - 0xD800) << 10) + (*low - 0xDC00);
}

void AppendUnits(std::string& text, char32_t character, std::string_view prefix,
                 std::string_view digits) {
  if (character >= 0x10000) {
    // 0xD7C0 is 0xD800 less 0x40, which takes off the 0x10000 in the same step: 0x1F600 gives
    // D83D. That is below 0x10000, so the call goes no deeper.
    AppendUnits(text, 0xD7C0 + (character >> 10), prefix, digits);
    character = 0xDC00 + (character & 0x3FF);
  }
  text += prefix;
  for (const int shift : {12, 8, 4, 0}) text += digits[character >> shift & 0xF];
}

}  // namespace Qorvel::Core::Util
