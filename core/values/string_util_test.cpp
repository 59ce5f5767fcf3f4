/*
 * Checks that numbers, amounts and times are read by fixed rules, and that a text which fits only
 * in part gives none. ParseFloat is more lenient than TryParseInvariant: "5-" is an amount, but
 * not a `double`.
 */
#include "core/values/string_util.h"

#include <gtest/gtest.h>
#include <limits>

namespace Qorvel::Core::Util {
namespace {

using namespace std::chrono_literals;
using StringUtil::ParseFloat;
using StringUtil::TryParseInvariant;

TEST(StringUtil, ParsesNumbersTheSameEverywhere) {
  EXPECT_EQ(TryParseInvariant<std::int64_t>(" +9223372036854775807\n"),
            std::numeric_limits<std::int64_t>::max());
  // 9223372036854775808 is one more than the type can hold; it is refused, not wrapped or cut
  // down.
  for (const char* text : {"", "1.0", "1,000", "+-1", "0x1", "9223372036854775808", "1 2"}) {
    EXPECT_EQ(TryParseInvariant<std::int64_t>(text), std::nullopt) << text;
  }
  // -1234567.5 divided by 10. The result is exact in a `double`, so it can be compared directly.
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
  // Times with an offset are expected in UTC, so 14:07 at +02:00 is 12:07. The texts without a
  // value fail at different steps: the calendar, the hour, the fraction and the date itself.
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

}  // namespace
}  // namespace Qorvel::Core::Util
