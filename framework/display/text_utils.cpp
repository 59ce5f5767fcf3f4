/*
 * Checks email addresses and prepares numbers, times and names for display. What depends on the
 * language, such as separators and the capital of "i", is read from the current texts at each
 * call. Names are shortened and cut by whole characters and not by bytes, so UTF-8 text stays
 * intact.
 */
#include "framework/display/text_utils.h"

#include <ranges>
#include <re2/re2.h>
#include <utility>

#include "core/text/text.h"
#include "core/text/unicode.h"
#include "engine/storage/texts.h"

namespace Qtr::Utils::TextUtils {

using Engine::Texts;
using Qorvel::Core::Util::FirstCharacter;

namespace {

// Compared with the size in bytes, so letters outside ASCII count more than once.
constexpr std::size_t LongestEmail = 254;
constexpr std::int64_t Minute = 60;
constexpr std::int64_t Hour = 60 * Minute;
constexpr std::int64_t Day = 24 * Hour;

}  // namespace

bool ValidateEmail(std::string_view text) {
  // Compiled once, at the first call, because building the expression costs far more than a match.
  static const RE2 email([] {
    const std::string letters = R"(\p{L}\p{M}\p{Nd}\p{Pc}-)";
    const std::string name = "[" + letters + "!#$%&'*+/=?^`{|}~]+";
    // Accepts 0 to 255: up to 199 by the first part, then 200 to 249, then 250 to 255.
    const std::string number = "([01]?[0-9]{1,2}|2[0-4][0-9]|25[0-5])";
    const std::string address = "(" + number + "\\.){3}" + number;
    // Needs at least one dot, and a last part of two or more characters that begins with a letter,
    // so an address of numbers can't pass as a domain.
    const std::string domain = "([" + letters + "]+\\.)+\\p{L}[" + letters + "]+";
    return "(" + name + "\\.)*" + name + "@(" + address + "|" + domain + ")";
  }());
  return text.size() <= LongestEmail && RE2::FullMatch({text.data(), text.size()}, email);
}

std::string FormatTime(std::int64_t seconds, bool show_days, std::string_view day_format,
                       std::string_view time_format) {
  // The day format receives days and hours, the other one hours, minutes and seconds. 90000
  // seconds give 1 and 1 with days, but 25, 0 and 0 without, as the hours aren't limited to 24.
  if (show_days && seconds >= Day) {
    return Qorvel::Core::Format(day_format, seconds / Day, seconds % Day / Hour);
  }
  return Qorvel::Core::Format(time_format, seconds / Hour, seconds % Hour / Minute,
                              seconds % Minute);
}

std::string FormatTime(std::int64_t seconds, bool show_days) {
  return FormatTime(seconds, show_days, Texts::Current().Get("Language/days_hours"));
}

std::string FormatCount(std::int64_t count) {
  const std::string separator = Texts::Current().Get("Language/thousands");
  std::string text = Qorvel::Core::ToText(count);
  const std::size_t first_digit = count < 0 ? 1 : 0;
  // Works from the end, so inserting doesn't move the places still to come. "1234567" gets
  // separators at 4 and then at 1. For "-123456" the sign isn't counted as a digit, so it stops
  // after the one at 4.
  for (std::size_t at = text.size(); at > first_digit + 3;) text.insert(at -= 3, separator);
  return text;
}

std::string InCapitals(std::string_view text) {
  std::string written(text);
  // Has to come before the general conversion, which would turn "i" into "I" for each language;
  // Turkish, for one, needs a dotted capital.
  RE2::GlobalReplace(&written, "i", Texts::Current().Get("Language/capital_i"));
  return Qorvel::Core::Util::ToUpper(written);
}

std::string GetShortName(std::string_view name) {
  std::string short_name;
  // Keeps the first word and shortens the others to an initial, but leaves numbers whole: "Anna
  // Maria 42" becomes "Anna M. 42". Doubled spaces after the first word give empty parts, which
  // are skipped.
  for (bool is_first = true; const auto part : std::views::split(name, ' ')) {
    const std::string_view word(part.begin(), part.end());
    if (std::exchange(is_first, false)) {
      short_name = word;
    } else if (!word.empty()) {
      const bool is_number = '0' <= word.front() && word.front() <= '9';
      short_name.append(" ").append(is_number ? word : FirstCharacter(word));
      if (!is_number) short_name += '.';
    }
  }
  return short_name;
}

std::string GetShortName(std::string_view first, std::string_view second) {
  // An empty second name just leaves a space at the end, which adds nothing to the result.
  return GetShortName(std::string(first).append(" ").append(second));
}

std::string GetNameForSentence(std::string_view name) {
  constexpr int Room = 16;
  // Nothing was cut off if the size is unchanged, so the name fits and stays as it is.
  const bool has_room = LimitCharacters(name, Room).size() == name.size();
  if (has_room) return std::string(name);
  // The short form can still be too long when the first word is, so it is cut as well. The limited
  // view points into a temporary, which lives just long enough for the copy.
  return std::string(LimitCharacters(GetShortName(name), Room));
}

// The result is a view into `text`, so it is valid only as long as the caller's text. A negative
// limit is never reached and leaves the text whole.
std::string_view LimitCharacters(std::string_view text, int limit) {
  std::string_view rest = text;
  for (int i = 0; i != limit && !rest.empty(); ++i) Qorvel::Core::Util::TakeCharacter(rest);
  return text.substr(0, text.size() - rest.size());
}

}  // namespace Qtr::Utils::TextUtils
