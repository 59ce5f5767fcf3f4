#include "core/data/string_util.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <limits>

#include "core/data/enum_utils.h"

namespace Qorvel::Core::Util {

enum class Feature : std::uint32_t {
  None = 0,
  Chat = 1,
  Gifts = 2,
  Clubs = 4,
  Social = 5,
  Last = 1u << 31
};

}  // namespace Qorvel::Core::Util

template <>
inline constexpr auto Qorvel::Core::EnumValues<Qorvel::Core::Util::Feature> = [] {
  using enum Util::Feature;
  return std::array{None, Chat, Gifts, Clubs, Social, Last};
}();

namespace Qorvel::Core::Util {
namespace {

using namespace std::chrono_literals;
using StringUtil::ParseFloat;
using StringUtil::TryParseInvariant;
using testing::ElementsAre;

TEST(StringUtil, ParsesNumbersTheSameEverywhere) {
  EXPECT_EQ(TryParseInvariant<std::int64_t>(" +9223372036854775807\n"),
            std::numeric_limits<std::int64_t>::max());
  for (const char* text : {"", "1.0", "1,000", "+-1", "0x1", "9223372036854775808", "1 2"}) {
    EXPECT_EQ(TryParseInvariant<std::int64_t>(text), std::nullopt) << text;
  }
  EXPECT_EQ(TryParseInvariant<double>("-1,234,567.5E-1"), -123456.75);
  for (const char* text : {"", "nan", "inf", "1.2.3", "1.5,0", "5-"}) {
    EXPECT_EQ(TryParseInvariant<double>(text), std::nullopt) << text;
  }
}

TEST(StringUtil, ParsesAmountsAsPeopleWriteThem) {
  EXPECT_EQ(ParseFloat("(¤1,234.5)", 0), -1234.5f);
  EXPECT_EQ(ParseFloat(" 5- ", 0), -5);
  EXPECT_EQ(ParseFloat("five", 7), 7);
}

TEST(StringUtil, ParsesTimes) {
  const Engine::UtcTime day = std::chrono::sys_days(std::chrono::March / 5 / 2024);
  const std::pair<const char*, std::optional<Engine::UtcTime>> cases[] = {
      {"2024-03-05", day},
      {" 2024-03-05T14:07:09Z", day + 14h + 7min + 9s},
      {"2024-03-05 14:07:09.25+02:00", day + 12h + 7min + 9s + 250ms},
      {"2024-03-05T14:07Z", day + 14h + 7min},
      {"03/05/2024 14:07:09", day + 14h + 7min + 9s},
      {"2024-02-30", {}},
      {"2024-03-05T25:00:00", {}},
      {"2024-03-05T14:07:09.1e300", {}},
      {"soon", {}},
      {"", {}},
  };
  for (const auto& [text, time] : cases) {
    EXPECT_EQ(TryParseInvariant<Engine::UtcTime>(text), time) << text;
  }
}

TEST(Decimal, IsExactAndKeepsItsPlaces) {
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
  EXPECT_GT(Decimal(1), Decimal(9'999'999'999'999'999'999u, 19));
  EXPECT_EQ(Decimal(25, 1).Rounded().ToString(), "2");
  EXPECT_EQ(Decimal(-35, 1).Rounded().ToString(), "-4");
  EXPECT_EQ(Decimal(1999, 2).ToDouble(), 19.99);
  EXPECT_EQ(Decimal::FromDouble(19.99)->ToString(), "19.99");
  EXPECT_EQ(Decimal::FromDouble(-1e18)->ToString(), "-1000000000000000000");
  EXPECT_EQ(Decimal::FromDouble(1e-25)->ToString(), "0");
  EXPECT_EQ(Decimal::FromDouble(1e20), std::nullopt);
}

TEST(EnumUtils, FlagsAreTakenApart) {
  using enum Feature;
  const auto value = static_cast<Feature>(0x80000005);
  EXPECT_THAT(GetFlags(value), ElementsAre(Chat, Clubs, Last));
  EXPECT_THAT(GetFlags(value, true, true), ElementsAre(None, Chat, Clubs, Social, Last));
}

}  // namespace
}  // namespace Qorvel::Core::Util
