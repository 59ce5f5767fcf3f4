/*
 * Checks the values of decimals through comparisons and their remembered places through ToString.
 * The operators can't show the places, as 4.90 equals 4.9.
 */
#include "core/values/decimal.h"

#include <gtest/gtest.h>

namespace Qorvel::Core::Util {
namespace {

TEST(Decimal, IsExactAndKeepsItsPlaces) {
  // A number keeps as many places as its digits leave room for. 0.1234567890123456789 reaches the
  // limit of 19, while 3.33 and so on stops at 18, as one more 3 would take the digits above
  // 18446744073709551615.
  const std::pair<const char*, const char*> cases[] = {
      {"4.90", "4.90"},
      {"-1,234.5", "-1234.5"},
      {"0.05-", "-0.05"},
      {"-0", "0"},
      {"18446744073709551615", "18446744073709551615"},
      {"0.12345678901234567890123", "0.1234567890123456789"},
      {"3.33333333333333333333", "3.333333333333333333"},
  };
  for (const auto& [text, written] : cases) EXPECT_EQ(Decimal::Parse(text)->ToString(), written);
  for (const char* text : {"", "-", ".", "1e5", "1.2.3", "18446744073709551616"}) {
    EXPECT_FALSE(Decimal::Parse(text)) << text;
  }
}

TEST(Decimal, ComparesAndRoundsAsANumber) {
  EXPECT_EQ(Decimal(490, 2), Decimal(49, 1));
  EXPECT_LT(Decimal(-5), Decimal(-49, 1));
  EXPECT_LT(Decimal(-1), Decimal());
  // 0.9999999999999999999 is still less than 1; as a double it would be rounded to 1.
  EXPECT_GT(Decimal(1), Decimal(9'999'999'999'999'999'999u, 19));
  EXPECT_EQ(Decimal(25, 1).Rounded().ToString(), "2");
  EXPECT_EQ(Decimal(-35, 1).Rounded().ToString(), "-4");
  EXPECT_EQ(Decimal(1999, 2).ToDouble(), 19.99);
  EXPECT_EQ(Decimal::FromDouble(19.99)->ToString(), "19.99");
  EXPECT_EQ(Decimal::FromDouble(-1e18)->ToString(), "-1000000000000000000");
  EXPECT_EQ(Decimal::FromDouble(1e-25)->ToString(), "0");
  EXPECT_EQ(Decimal::FromDouble(1e20), std::nullopt);
}

}  // namespace
}  // namespace Qorvel::Core::Util
