/*
 * Appends numbers, times and filled-in formats to a string that the caller owns. FormatArguments
 * copies the plain text, lets each argument append itself, and then reworks just that new tail:
 * rounding comes first, padding second. Numbers go through std::to_chars, which ignores the
 * locale, so the text doesn't depend on the device.
 */
#include "core/text/text.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>

#include "engine/runtime/clock.h"

namespace Qorvel::Core {

namespace {

template <class Integer>
void AppendInteger(std::string& text, Integer value) {
  // The longest 64-bit values take 20 characters, so the conversion can't run out of room and its
  // error isn't looked at.
  std::array<char, 24> digits;
  const auto end = std::to_chars(digits.begin(), digits.end(), value).ptr;
  text.append(digits.begin(), end);
}

template <class Float>
void AppendFloat(std::string& text, Float value, int precision) {
  // These are handled first because std::to_chars would write "nan", "inf" and "-0".
  if (std::isnan(value)) {
    text += "NaN";
  } else if (std::isinf(value)) {
    text += value > 0 ? "Infinity" : "-Infinity";
  } else if (value == 0) {
    text += '0';  // also for a negative zero
  } else {
    // Enough for the precisions used here: with 15 digits, a sign, a point and an exponent such as
    // "e-300" the text has 22 characters.
    std::array<char, 32> digits;
    const auto end =
        std::to_chars(digits.begin(), digits.end(), value, std::chars_format::general, precision)
            .ptr;
    std::replace(digits.begin(), end, 'e', 'E');
    text.append(digits.begin(), end);
  }
}

/// Rounds the number that begins at `begin`.
void SetDecimals(std::string& text, std::size_t begin, std::size_t decimals) {
  double value = 0;
  const char* const end = text.data() + text.size();
  // Text that isn't a number to its very end, such as "five", stays as it is. An exponent is
  // understood, so "1E+21" gets written out in full.
  if (std::from_chars(text.data() + begin, end, value).ptr != end) return;
  std::array<char, 400> digits;
  const auto written = std::to_chars(digits.begin(), digits.end(), value, std::chars_format::fixed,
                                     static_cast<int>(decimals));
  // A result that doesn't fit in the buffer leaves the text unrounded.
  if (written.ec != std::errc()) return;
  text.resize(begin);
  text.append(digits.begin(), written.ptr);
}

/// Puts zeros before the digits that begin at `begin`, until there are `digits`.
void PadNumber(std::string& text, std::size_t begin, std::size_t digits) {
  // The sign stays in front and doesn't count as a digit: -4 with three digits becomes "-004".
  if (begin < text.size() && text[begin] == '-') ++begin;
  const std::size_t length = text.size() - begin;
  if (length < digits) text.insert(begin, digits - length, '0');
}

}  // namespace

void AppendNumber(std::string& text, long long value) {
  AppendInteger(text, value);
}
void AppendNumber(std::string& text, unsigned long long value) {
  AppendInteger(text, value);
}

// Writes no more digits than are exact, so that 0.1 + 0.2 becomes 0.3.
void AppendNumber(std::string& text, float value) {
  AppendFloat(text, value, 7);
}
void AppendNumber(std::string& text, double value) {
  AppendFloat(text, value, 15);
}

void AppendTime(std::string& text, std::chrono::sys_time<std::chrono::microseconds> value) {
  text += Engine::TimeText(value, "%m/%d/%Y %T");
}

std::string FormatArguments(std::string_view format, std::span<const TextArgument> arguments) {
  const auto fail = [&] { throw FormatError("Malformed format: " + std::string(format)); };
  std::string text;
  while (true) {
    const auto brace = format.find_first_of("{}");
    text += format.substr(0, brace);
    if (brace == std::string_view::npos) return text;
    format.remove_prefix(brace);

    // Doubled braces are tested before placeholders, so "{{0}}" gives "{0}" and uses no argument.
    if (format.substr(0, 2) == "{{" || format.substr(0, 2) == "}}") {
      text += format[0];
      format.remove_prefix(2);
      continue;
    }
    std::size_t index = 0;
    std::size_t digits = 0;
    std::size_t decimals = 0;
    const char* const end = format.data() + format.size();
    // The index is unsigned, so "{-1}" is an error here, as are a missing number and one too large
    // for the type.
    const auto number = std::from_chars(format.data() + 1, end, index);
    const char* at = number.ptr;
    if (at != end && *at == ':') {
      while (++at != end && *at == '0') ++digits;
      if (at != end && *at == '.' && digits > 0) {
        while (++at != end && *at == '0') ++decimals;
      }
    }
    if (format[0] == '}' || number.ec != std::errc() || at == end || *at != '}' ||
        index >= arguments.size()) {
      fail();
    }
    // Marks where this argument starts, so that rounding and padding leave the text before it
    // alone.
    const std::size_t begin = text.size();
    arguments[index].AppendTo(text);
    if (decimals > 0) {
      SetDecimals(text, begin, decimals);
      // The width now also covers the point and the decimals. For "{0:00.0}" and -0.25, rounding
      // gives "-0.2", the width becomes 2 + 1 + 1 = 4, and one zero makes it "-00.2".
      digits += 1 + decimals;
    }
    PadNumber(text, begin, digits);
    format.remove_prefix(static_cast<std::size_t>(at + 1 - format.data()));
  }
}

}  // namespace Qorvel::Core
