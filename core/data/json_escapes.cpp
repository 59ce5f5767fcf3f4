#include "core/data/json_escapes.h"

#include <optional>

#include "core/data/unicode.h"

namespace Qorvel::Core::JsonUtil {

namespace {

constexpr std::string_view Letters = "\"\\bfnrt/";
constexpr std::string_view Meanings = "\"\\\b\f\n\r\t/";

/// The 16-bit unit that four hexadecimal digits stand for.
std::optional<char32_t> ReadUnit(std::string_view written, std::size_t& position) {
  char32_t unit = 0;
  for (const std::size_t end = position + 4; position < end; ++position) {
    if (position >= written.size() || !IsHexDigit(written[position])) return {};
    const char digit = written[position];
    unit = unit << 4 | (digit <= '9' ? digit - '0' : (digit | 0x20) - 'a' + 10);
  }
  return unit;
}

/// The character that starts with this unit: half of a surrogate pair looks for its other half.
char32_t Complete(char32_t unit, std::string_view written, std::size_t& position) {
  if (!Util::IsHighSurrogate(unit) || written.substr(position, 2) != "\\u") return unit;
  std::size_t after = position + 2;
  const auto low = ReadUnit(written, after);
  if (!low || !Util::IsLowSurrogate(*low)) return unit;
  position = after;
  return 0x10000 + ((unit - 0xD800) << 10) + (*low - 0xDC00);
}

void AppendUnit(std::string& json, char32_t unit, std::string_view digits) {
  json += "\\u";
  for (const int shift : {12, 8, 4, 0}) json += digits[unit >> shift & 0xF];
}

void AppendQuoted(std::string& json, std::string_view text, auto is_shown,
                  std::string_view digits) {
  json += '"';
  while (!text.empty()) {
    const char32_t character = Util::TakeCharacter(text);
    const auto letter = character < 0x80 && character != '/'
                            ? Meanings.find(static_cast<char>(character))
                            : std::string_view::npos;
    if (letter != std::string_view::npos) {
      json += '\\';
      json += Letters[letter];
    } else if (is_shown(character)) {
      Util::AppendCharacter(json, character);
    } else if (character < 0x10000) {
      AppendUnit(json, character, digits);
    } else {
      AppendUnit(json, 0xD7C0 + (character >> 10), digits);
      AppendUnit(json, 0xDC00 + (character & 0x3FF), digits);
    }
  }
  json += '"';
}

}  // namespace

Escape AppendEscaped(std::string& text, std::string_view written, std::size_t& position) {
  if (position == written.size()) return Escape::UnknownLetter;
  if (const auto letter = Letters.find(written[position]); letter != std::string_view::npos) {
    text += Meanings[letter];
    ++position;
    return Escape::Decoded;
  }
  if (written[position] != 'u') return Escape::UnknownLetter;
  const auto unit = ReadUnit(written, ++position);
  if (!unit) return Escape::BadHexDigit;
  Util::AppendCharacter(text, Complete(*unit, written, position));
  return Escape::Decoded;
}

bool IsHexDigit(char character) {
  return (character >= '0' && character <= '9') || (character >= 'a' && character <= 'f') ||
         (character >= 'A' && character <= 'F');
}

void AppendQuoted(std::string& json, std::string_view text) {
  const auto is_shown = [](char32_t character) {
    return character >= 0x20 && (character < 0x7F || character > 0x9F);
  };
  AppendQuoted(json, text, is_shown, "0123456789ABCDEF");
}

void AppendQuotedAscii(std::string& json, std::string_view text) {
  const auto is_shown = [](char32_t character) { return character >= 0x20 && character < 0x7F; };
  AppendQuoted(json, text, is_shown, "0123456789abcdef");
}

}  // namespace Qorvel::Core::JsonUtil
