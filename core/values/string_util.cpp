/*
 * Turns texts into values by fixed rules. TryParseInvariant trims the text and picks the parser
 * for the type at compile time; a text that doesn't fit as a whole gives none instead of a partial
 * value. ParseFloat first brings an amount of money into plain form and then takes the same path.
 */
#include "core/values/string_util.h"

#include <algorithm>
#include <charconv>
#include <chrono>
#include <concepts>
#include <cstdint>
#include <ctime>
#include <string>

#include "engine/runtime/plain_text.h"

namespace Qorvel::Core::Util::StringUtil {

namespace {

template <class T>
std::optional<T> ParseWhole(std::string_view text) {
  // "+-1" keeps its plus, so that it isn't read as -1.
  if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
  return Engine::ToNumber<T>(text);
}

template <std::floating_point T>
std::optional<T> ParseFraction(std::string_view text) {
  // Keeps out words that stand for numbers, such as "nan" and "inf".
  if (text.find_first_not_of("+-0123456789,.eE") != std::string_view::npos) return {};
  // Commas are dropped only before the first "." or exponent: "-1,234.5" becomes "-1234.5", while
  // "1.5,0" keeps its comma and is refused.
  const std::string_view whole = text.substr(0, text.find_first_of(".eE"));
  std::string plain(whole);
  std::erase(plain, ',');
  return ParseWhole<T>(plain += text.substr(whole.size()));
}

std::optional<bool> ParseFlag(std::string_view text) {
  const std::string word = Engine::InLowerCase(text);
  if (word == "true") return true;
  if (word == "false") return false;
  return {};
}

/// 2026-12-31T23:59:59.123+02:00, shorter forms of it, and 12/31/2026 23:59:59. UTC without a zone.
std::optional<Engine::UtcTime> ParseTime(const std::string& text) {
  // strptime needs a text that ends with a zero, and returns where it stopped, or null when it
  // failed. `rest` moves through the text this way and has to arrive at `end`, so anything left
  // over gives none.
  const char* const end = text.data() + text.size();
  std::tm parts{};
  const char* rest = strptime(text.data(), "%Y-%m-%d", &parts);
  if (!rest) rest = strptime(text.data(), "%m/%d/%Y", &parts);
  double fraction = 0;
  if (rest && (*rest == 'T' || *rest == ' ')) {
    const char* const time = rest + 1;
    // %T needs the seconds, %R does without them.
    rest = strptime(time, "%T", &parts);
    if (!rest) rest = strptime(time, "%R", &parts);
    // Reads ".25" as 0.25. The fixed format leaves an exponent unread, so "09.1e300" then fails as
    // a zone.
    if (rest && *rest == '.')
      rest = std::from_chars(rest, end, fraction, std::chars_format::fixed).ptr;
  }
  long offset = 0;
  if (rest && rest != end) {
    std::tm zone{};
    rest = strptime(rest, "%z", &zone);
    // "+02:00" gives 7200 seconds, which are subtracted below: 14:07:09 becomes 12:07:09 in UTC.
    offset = zone.tm_gmtoff;
  }
  // std::tm counts years from 1900 and months from 0. strptime lets February 30 pass; ok() finds
  // it.
  const std::chrono::year_month_day day(std::chrono::year(parts.tm_year + 1900),
                                        std::chrono::month(parts.tm_mon + 1),
                                        std::chrono::day(parts.tm_mday));
  if (rest != end || !day.ok()) return {};
  // Adds up the parts without mktime, which would apply the device's time zone.
  return std::chrono::sys_days(day) + std::chrono::hours(parts.tm_hour) +
         std::chrono::minutes(parts.tm_min) + std::chrono::seconds(parts.tm_sec - offset) +
         std::chrono::round<std::chrono::microseconds>(Engine::Seconds(fraction));
}

}  // namespace

template <class T>
std::optional<T> TryParseInvariant(std::string_view text) {
  text = Engine::Trimmed(text);
  // `bool` has to come first, because it is an integral type as well. The last branch is for
  // Engine::UtcTime.
  if constexpr (std::same_as<T, bool>) {
    return ParseFlag(text);
  } else if constexpr (std::integral<T>) {
    return ParseWhole<T>(text);
  } else if constexpr (std::floating_point<T>) {
    return ParseFraction<T>(text);
  } else if constexpr (std::same_as<T, Decimal>) {
    return Decimal::Parse(text);
  } else {
    return ParseTime(std::string(text));
  }
}

// The body isn't in the header, so callers can link only with the types listed here. A new type
// needs its own line.
template std::optional<bool> TryParseInvariant(std::string_view);
template std::optional<std::int8_t> TryParseInvariant(std::string_view);
template std::optional<std::int16_t> TryParseInvariant(std::string_view);
template std::optional<std::int32_t> TryParseInvariant(std::string_view);
template std::optional<std::int64_t> TryParseInvariant(std::string_view);
template std::optional<std::uint8_t> TryParseInvariant(std::string_view);
template std::optional<std::uint16_t> TryParseInvariant(std::string_view);
template std::optional<std::uint32_t> TryParseInvariant(std::string_view);
template std::optional<std::uint64_t> TryParseInvariant(std::string_view);
template std::optional<float> TryParseInvariant(std::string_view);
template std::optional<double> TryParseInvariant(std::string_view);
template std::optional<Decimal> TryParseInvariant(std::string_view);
template std::optional<Engine::UtcTime> TryParseInvariant(std::string_view);

// Strips "(¤1,234.5)" down to "1,234.5" and negates the number at the end.
float ParseFloat(std::string_view text, float fallback) {
  std::string amount(Engine::Trimmed(text));
  const bool is_negative = amount.starts_with('(') && amount.ends_with(')');
  if (is_negative) amount = amount.substr(1, amount.size() - 2);
  constexpr std::string_view Currency = "¤";
  // The sign is longer than one byte in UTF-8, so its whole length is erased.
  if (const auto sign = amount.find(Currency); sign != std::string::npos) {
    amount.erase(sign, Currency.size());
  }
  // Moves a sign from the end to the front: "5-" becomes "-5".
  if (amount.ends_with('-') || amount.ends_with('+')) {
    std::rotate(amount.begin(), amount.end() - 1, amount.end());
  }
  // Trims once more, so a space next to the removed "¤" does no harm.
  const auto number = TryParseInvariant<float>(amount);
  return !number ? fallback : is_negative ? -*number : *number;
}

}  // namespace Qorvel::Core::Util::StringUtil
