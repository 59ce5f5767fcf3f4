#include "core/values/decimal.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <limits>
#include <tuple>

namespace Qorvel::Core::Util {

namespace {

// Computed at compile time; entry i is 10 to the power i.
constexpr std::array PowersOfTen = [] {
  std::array<std::uint64_t, Decimal::MaxPlaces + 1> powers{1};
  for (std::size_t i = 1; i < powers.size(); ++i) powers[i] = 10 * powers[i - 1];
  return powers;
}();

}  // namespace

std::optional<Decimal> Decimal::Parse(std::string_view text) {
  const auto is_sign = [](char letter) { return letter == '+' || letter == '-'; };
  bool is_negative = false;
  // The sign may stand at either end, so "5-" is -5. Just one is removed, and a second one fails
  // in the loop below.
  if (!text.empty() && is_sign(text.front())) {
    is_negative = text.front() == '-';
    text.remove_prefix(1);
  } else if (!text.empty() && is_sign(text.back())) {
    is_negative = text.back() == '-';
    text.remove_suffix(1);
  }

  std::uint64_t digits = 0;
  int places = 0;
  bool has_digits = false;
  bool has_point = false;
  bool is_full = false;
  for (const char letter : text) {
    if (letter == '.' && !has_point) {
      has_point = true;
    } else if (letter >= '0' && letter <= '9') {
      const auto digit = static_cast<std::uint64_t>(letter - '0');
      has_digits = true;
      // Tests whether 10 * digits + digit still fits, without computing it. Once set it stays set,
      // because a later, smaller digit would otherwise land in the wrong place.
      is_full |=
          places == MaxPlaces || digits > (std::numeric_limits<std::uint64_t>::max() - digit) / 10;
      // Digits before the point can't be dropped without changing the size of the number; those
      // behind it are cut off, not rounded.
      if (is_full && !has_point) return {};
      if (is_full) continue;
      digits = 10 * digits + digit;
      if (has_point) ++places;
    } else if (letter != ',' || !has_digits || has_point) {
      // Commas are skipped between the digits before the point, so "1,234.5" is fine, but ",5" and
      // "1.2,3" are not.
      return {};
    }
  }
  if (!has_digits) return {};
  return Decimal(digits, places, is_negative);
}

std::optional<Decimal> Decimal::FromDouble(double number) {
  // Zero has no logarithm, so it can't go through the steps below.
  if (number == 0) return Decimal();
  if (!std::isfinite(number)) return {};
  const int before_point = static_cast<int>(std::floor(std::log10(std::abs(number)))) + 1;
  // Aims at 15 digits in all: 123.45 has three before the point, which leaves 12 places, if
  // MaxPlaces allows.
  const int places = std::clamp(15 - before_point, 0, MaxPlaces);
  std::array<char, 32> buffer;
  const auto [end, error] =
      std::to_chars(buffer.begin(), buffer.end(), number, std::chars_format::fixed, places);
  // A number too long for the buffer gives none, as does one whose whole part is too large for
  // Parse.
  if (error != std::errc()) return {};
  auto decimal = Parse({buffer.begin(), end});
  // Drops the zeros that the fixed number of places added, so 0.5 ends as digit 5 with one place.
  while (decimal && decimal->_places > 0 && decimal->_digits % 10 == 0) {
    decimal->_digits /= 10;
    --decimal->_places;
  }
  return decimal;
}

std::string Decimal::ToString() const {
  std::string text = std::to_string(_digits);
  if (_places > 0) {
    // Makes room for a zero before the point: 5 with three places becomes "0005", then "0.005".
    if (text.size() <= _places) text.insert(0, _places + 1 - text.size(), '0');
    text.insert(text.size() - _places, 1, '.');
  }
  return _is_negative ? '-' + text : text;
}

double Decimal::ToDouble() const {
  const std::string text = ToString();
  double number = 0;
  // Reading the text rounds once, to the nearest double; converting the digits and then dividing
  // could round twice.
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
}

Decimal Decimal::Rounded() const {
  const std::uint64_t one = PowersOfTen[_places];
  const std::uint64_t whole = _digits / one;
  const std::uint64_t rest = _digits % one;
  const std::uint64_t other = one - rest;
  // Halves go to the even neighbour: 2.5 becomes 2 and 3.5 becomes 4. Comparing with what is
  // missing to the next whole number avoids doubling the rest.
  const bool is_up = rest > other || (rest == other && whole % 2 == 1);
  return Decimal(whole + (is_up ? 1 : 0), 0, _is_negative);
}

std::strong_ordering operator<=>(const Decimal& left, const Decimal& right) {
  if (left._is_negative != right._is_negative) {
    return left._is_negative ? std::strong_ordering::less : std::strong_ordering::greater;
  }
  const auto parts = [](const Decimal& number) {
    const std::uint64_t one = PowersOfTen[number._places];
    // Whole parts are compared first, then fractions brought to MaxPlaces, so 1.5 equals 1.50.
    // Scaling just the fraction keeps it below 10 to the power MaxPlaces, where scaling all digits
    // could overflow.
    return std::tuple(number._digits / one,
                      number._digits % one * PowersOfTen[Decimal::MaxPlaces - number._places]);
  };
  // Below zero the order turns around: -3 is less than -2.
  return left._is_negative ? parts(right) <=> parts(left) : parts(left) <=> parts(right);
}

}  // namespace Qorvel::Core::Util
