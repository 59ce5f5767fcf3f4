#pragma once

#include <compare>
#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Qorvel::Core::Util {

/// An exact decimal number, for money: 19 digits, wherever the point stands. It keeps the places it
/// was given, so "4.90" is written as "4.90", and equals 4.9 all the same.
class Decimal {
 public:
  static constexpr int MaxPlaces = 19;

  Decimal() = default;
  /// 499 with 2 places is 4.99.
  template <std::integral T>
  explicit Decimal(T units, int places = 0)
      : Decimal(units < T() ? 0 - static_cast<std::uint64_t>(units) : units, places, units < T()) {}

  /// Digits with a point, "," between thousands and a sign on either side. Places that don't fit
  /// are cut off; a number that doesn't gives none.
  static std::optional<Decimal> Parse(std::string_view text);
  /// What the 15 digits say that are sure in a double.
  static std::optional<Decimal> FromDouble(double number);

  std::string ToString() const;
  double ToDouble() const;
  /// The nearest whole number, of two the even one.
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
