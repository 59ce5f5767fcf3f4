/*
 * Writes JSON string literals and reads single escapes back. The three public writers share one
 * loop and differ in which characters they show as they are and in the case of their hexadecimal
 * digits. The reader starts behind a backslash and moves the caller's position along. Both
 * directions use the same two tables.
 */
#include "core/text/json_escapes.h"

#include <algorithm>

#include "core/text/unicode.h"

namespace Qorvel::Core::JsonUtil {

namespace {

// The two tables belong together by position, 'n' to the line feed for example, so they must keep
// the same order and length.
constexpr std::string_view Letters = "\"\\bfnrt/";
constexpr std::string_view Meanings = "\"\\\b\f\n\r\t/";

void AppendQuoted(std::string& json, std::string_view text, auto is_shown,
                  std::string_view digits) {
  const auto is_plain = [&](char character) {
    // Bytes from 0x80 up never pass, whichever sign char has, so longer characters are left for
    // TakeCharacter.
    return character >= 0x20 && character < 0x7F && character != '"' && character != '\\' &&
           is_shown(static_cast<char32_t>(character));
  };
  json += '"';
  while (true) {
    // Most texts have nothing else, and are added in one piece.
    const auto plain = std::ranges::find_if_not(text, is_plain) - text.begin();
    json += text.substr(0, static_cast<std::size_t>(plain));
    text.remove_prefix(static_cast<std::size_t>(plain));
    if (text.empty()) break;
    const char32_t character = Util::TakeCharacter(text);
    // Without the limit the cast would cut U+0122 down to 0x22, a quote. "/" is left out because
    // it needs no backslash, though one is accepted when reading.
    const auto letter = character < 0x80 && character != '/'
                            ? Meanings.find(static_cast<char>(character))
                            : std::string_view::npos;
    if (letter != std::string_view::npos) {
      json += '\\';
      json += Letters[letter];
    } else if (is_shown(character)) {
      Util::AppendCharacter(json, character);
    } else {
      Util::AppendUnits(json, character, "\\u", digits);
    }
  }
  json += '"';
}

}  // namespace

Escape AppendEscaped(std::string& text, std::string_view written, std::size_t& position) {
  // An unknown letter, or the end of the text, leaves the position where it was; after a bad digit
  // it has already passed the 'u'.
  if (position == written.size()) return Escape::UnknownLetter;
  if (const auto letter = Letters.find(written[position]); letter != std::string_view::npos) {
    text += Meanings[letter];
    ++position;
    return Escape::Decoded;
  }
  if (written[position] != 'u') return Escape::UnknownLetter;
  const auto character = Util::ReadUnits(written, ++position, "\\u");
  if (!character) return Escape::BadHexDigit;
  Util::AppendCharacter(text, *character);
  return Escape::Decoded;
}

void AppendQuoted(std::string& json, std::string_view text) {
  const auto is_shown = [](char32_t character) {
    // Hides the control characters from 0x7F to 0x9F too.
    return character >= 0x20 && (character < 0x7F || character > 0x9F);
  };
  AppendQuoted(json, text, is_shown, "0123456789ABCDEF");
}

void AppendQuotedForScript(std::string& json, std::string_view text) {
  const auto is_shown = [](char32_t character) {
    // "<" could begin a tag that ends the script, "'" could end a literal in single quotes, and
    // U+2028 and U+2029 count as line ends in JavaScript.
    constexpr std::u32string_view Harmful = U"'<>&\x85\x2028\x2029";
    return character >= 0x20 && Harmful.find(character) == std::u32string_view::npos;
  };
  AppendQuoted(json, text, is_shown, "0123456789abcdef");
}

void AppendQuotedAscii(std::string& json, std::string_view text) {
  const auto is_shown = [](char32_t character) { return character >= 0x20 && character < 0x7F; };
  AppendQuoted(json, text, is_shown, "0123456789abcdef");
}

}  // namespace Qorvel::Core::JsonUtil
