/*
 * Converts UTF-8 texts to and from the escapes of addresses, forms, HTML pages and scripts. The
 * encoders for forms and path segments share one rule for the letters that stay, and the decoders
 * copy what they can't read as it is. ParseQueryString removes the HTML layer first, then splits,
 * then decodes the parts, so that an escaped separator stays inside its value.
 */
#include "core/text/http_utility.h"

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <optional>

#include "core/text/html_entities.h"
#include "core/text/json_escapes.h"
#include "core/text/unicode.h"
#include "engine/runtime/plain_text.h"

namespace Qorvel::Core::Util::HttpUtility {

namespace {

bool StaysInForm(char letter) {
  // Setting bit 0x20 turns 'A' (0x41) into 'a' (0x61), so one range covers both cases. Bytes from
  // 0x80 up fall outside whether char is signed or not.
  return (letter >= '0' && letter <= '9') || ((letter | 0x20) >= 'a' && (letter | 0x20) <= 'z') ||
         std::string_view("-_.!*()").find(letter) != std::string_view::npos;
}

void AppendEscaped(std::string& url, std::string_view bytes) {
  constexpr std::string_view Digits = "0123456789abcdef";
  for (const char byte : bytes) {
    // A signed char could be negative and give a bad index. The byte 0xE9 becomes "%e9".
    const auto value = static_cast<unsigned char>(byte);
    url += {'%', Digits[value >> 4], Digits[value & 0xF]};
  }
}

void AppendToForm(std::string& url, char letter) {
  if (StaysInForm(letter)) {
    url += letter;
  } else if (letter == ' ') {
    url += '+';
  } else {
    AppendEscaped(url, {&letter, 1});
  }
}

/// The byte that two hexadecimal digits stand for.
std::optional<char> ReadByte(std::string_view digits) {
  std::uint8_t byte = 0;
  const auto end = std::from_chars(digits.data(), digits.data() + digits.size(), byte, 16).ptr;
  // Reading stops at the first letter that is no digit, so "4," ends after one and is refused, as
  // is a text that is cut short.
  if (digits.size() < 2 || end != digits.data() + 2) return {};
  return static_cast<char>(byte);
}

std::string WithReferences(std::string_view text, std::string_view letters) {
  std::string html;
  for (const char letter : text) {
    if (letters.find(letter) == std::string_view::npos) {
      html += letter;
    } else {
      // The last case takes whatever is left, so `letters` may hold just these five.
      html += letter == '&'   ? "&amp;"
              : letter == '<' ? "&lt;"
              : letter == '>' ? "&gt;"
              : letter == '"' ? "&quot;"
                              : "&#39;";
    }
  }
  return html;
}

/// The character for a name between "&" and ";".
std::optional<char32_t> ReadReference(std::string_view name) {
  if (!name.starts_with('#')) {
    // The binary search needs the table sorted by name. It finds the first name that isn't
    // smaller, which may be a different one.
    const auto entity = std::ranges::lower_bound(HtmlEntities, name, {},
                                                 [](const auto& known) { return known.first; });
    if (entity == HtmlEntities.end() || entity->first != name) return {};
    return entity->second;
  }
  const bool is_hexadecimal = name.starts_with("#x") || name.starts_with("#X");
  name.remove_prefix(is_hexadecimal ? 2 : 1);
  std::uint32_t character = 0;
  const char* const end = name.data() + name.size();
  const auto number = std::from_chars(name.data(), end, character, is_hexadecimal ? 16 : 10);
  // The whole rest must be digits: "#" alone, "#12a" and numbers beyond 32 bits are refused, and
  // so is 1114112 (0x110000), one past the last Unicode character.
  if (number.ec != std::errc() || number.ptr != end || character > 0x10FFFF) return {};
  return character;
}

}  // namespace

std::string UrlEncode(std::string_view text) {
  std::string url;
  for (const char letter : text) AppendToForm(url, letter);
  return url;
}

std::string UrlEncodeUnicode(std::string_view text) {
  std::string url;
  while (!text.empty()) {
    // Also removes the character from the front of the text, which is what ends the loop.
    const char32_t character = TakeCharacter(text);
    if (character < 0x80) {
      AppendToForm(url, static_cast<char>(character));
    } else {
      AppendUnits(url, character, "%u");
    }
  }
  return url;
}

std::string UrlPathEncode(std::string_view text) {
  std::string url;
  // Without "?" the path is the whole text, and the rest added at the end is empty.
  const std::string_view path = text.substr(0, text.find('?'));
  for (const char letter : path) {
    // "%" is in this range and stays, so escapes already in the path aren't escaped again.
    if (letter > ' ' && letter < 0x7F) {
      url += letter;
    } else {
      AppendEscaped(url, {&letter, 1});
    }
  }
  return url += text.substr(path.size());
}

std::string UrlSegmentEncode(std::string_view text) {
  std::string segment;
  for (const char letter : text) {
    // "+" stands for itself here, so a space becomes "%20". UrlDecode, which follows the rules of
    // forms, would read that "+" as a space.
    if (StaysInForm(letter) || letter == '@' || letter == '+') {
      segment += letter;
    } else {
      AppendEscaped(segment, {&letter, 1});
    }
  }
  return segment;
}

std::string UrlDecode(std::string_view text) {
  std::string plain;
  for (std::size_t position = 0; position < text.size();) {
    const char letter = text[position++];
    if (letter == '%' && text.substr(position).starts_with('u')) {
      // A separate position, taken over only on success. After a broken escape just the "%" is
      // copied and reading goes on behind it.
      std::size_t end = position + 1;
      if (const auto character = ReadUnits(text, end, "%u")) {
        AppendCharacter(plain, *character);
        position = end;
        continue;
      }
    } else if (letter == '%') {
      if (const auto byte = ReadByte(text.substr(position, 2))) {
        plain += *byte;
        position += 2;
        continue;
      }
    }
    // Decoded bytes have skipped this line, so "%2b" stays a "+".
    plain += letter == '+' ? ' ' : letter;
  }
  return plain;
}

std::string HtmlEncode(std::string_view text) {
  return WithReferences(text, "&<>\"'");
}

std::string HtmlAttributeEncode(std::string_view text) {
  // ">" can stay, since a quoted value ends at its quote.
  return WithReferences(text, "&<\"'");
}

std::string HtmlDecode(std::string_view text) {
  // Counts "&" and ";". The limit also keeps a text with many "&" and no ";" from being searched
  // to its end again and again.
  constexpr std::size_t LongestReference = 12;
  std::string plain;
  while (!text.empty()) {
    const std::size_t end =
        text.front() == '&' ? text.substr(0, LongestReference).find(';') : std::string_view::npos;
    const auto character =
        end == std::string_view::npos ? std::nullopt : ReadReference(text.substr(1, end - 1));
    if (character) {
      // The result isn't read again: "&amp;lt;" becomes "&lt;", not "<".
      AppendCharacter(plain, *character);
      text.remove_prefix(end + 1);
    } else {
      plain += text.front();
      text.remove_prefix(1);
    }
  }
  return plain;
}

std::string JavaScriptStringEncode(std::string_view text, bool with_quotes) {
  std::string quoted;
  JsonUtil::AppendQuotedForScript(quoted, text);
  // There are at least the two quotes, so the length can't drop below zero.
  return with_quotes ? quoted : quoted.substr(1, quoted.size() - 2);
}

QueryInfoList ParseQueryString(std::string_view text) {
  // The views below point into this text, so it has to live until the loop ends.
  const std::string decoded = HtmlDecode(text);
  std::string_view query = decoded;
  if (query.starts_with('?')) query.remove_prefix(1);
  QueryInfoList list;
  while (!query.empty()) {
    const std::string_view part = Engine::TakeUntil(query, "&");
    // The first "=" divides: "c==x" is the name "c" with the value "=x".
    const std::size_t name_end = part.find('=');
    const bool has_name = name_end != std::string_view::npos;
    list.emplace_back(has_name ? UrlDecode(part.substr(0, name_end)) : "",
                      UrlDecode(has_name ? part.substr(name_end + 1) : part));
  }
  return list;
}

std::string ToQueryString(const QueryInfoList& query) {
  std::string text;
  for (const auto& [name, value] : query) {
    // Even a pair of empty texts writes "=", so the text is empty only before the first pair.
    if (!text.empty()) text += '&';
    text += UrlEncode(name) + '=' + UrlEncode(value);
  }
  return text;
}

}  // namespace Qorvel::Core::Util::HttpUtility
