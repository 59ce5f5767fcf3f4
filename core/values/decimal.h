#pragma once

#include <compare>
#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Qorvel::Core::Util {

/// An exact decimal number with up to 19 digits, for money. It remembers how many decimal places it
/// was given: "4.90" is written as "4.90", but equals 4.9.
class Decimal {
 public:
  static constexpr int MaxPlaces = 19;

  Decimal() = default;
  /// 499 with 2 places is 4.99.
  template <std::integral T>
  explicit Decimal(T units, int places = 0)
      : Decimal(units < T() ? 0 - static_cast<std::uint64_t>(units) : units, places, units < T()) {}

  /// Reads digits with a ".", with "," between thousands, and with a sign before or after them.
  /// Decimal places that don't fit are cut off. None when the number itself is too large.
  static std::optional<Decimal> Parse(std::string_view text);
  /// Uses the 15 digits that are exact in a double.
  static std::optional<Decimal> FromDouble(double number);

  std::string ToString() const;
  double ToDouble() const;
  /// Rounds to the nearest whole number, halves to the even one.
  Decimal Rounded() const;

  friend std::strong_ordering operator<=>(const Decimal& left, const Decimal& right);
  friend bool operator==(const Decimal& left, const Decimal& right) {
    return (left <=> right) == std::strong_ordering::equal;
  }

 private:
  Decimal(std::uint64_t digits, int places, bool is_negative)
      : _digits(digits),
        _places(static_cast<std::uint8_t>(places)),
        _is_negative(is_negative && digits != 0) {}

  std::uint64_t _digits = 0;
  std::uint8_t _places = 0;
  bool _is_negative = false;
};

}  // namespace Qorvel::Core::Util
