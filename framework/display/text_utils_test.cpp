/*
 * Checks address validation, durations, counts and short names against tables of inputs and
 * expected texts. Accented letters, Cyrillic and emoji are among them, since code that counted
 * bytes could pass the plain ASCII cases and still cut a character in half.
 */
#include "framework/display/text_utils.h"

#include <gtest/gtest.h>
#include <string>
#include <utility>

namespace Qtr::Utils::TextUtils {
namespace {

TEST(TextUtils, TellsEmailAddressesFromOtherTexts) {
  for (const char* valid :
       {"ann.lee@example.com", "al@example.com", "a@example.com", "a_b-c@my-host.x_y.info",
        "ann@255.199.001.9", "jürgen@example.de", "ann@ab.cd.ef", "me+games@example.org",
        "o'neil@example.photography", "1@163.com", "ann@x.com", "аня@почта.рф"}) {
    EXPECT_TRUE(ValidateEmail(valid)) << valid;
  }
  // A host of four numbers allows up to 255 for each, so 256 is refused, and `1.2.3` has a number
  // too few. A line break at the end counts as part of the address.
  for (const std::string& wrong :
       {"", "ann", "@example.com", "ann@example", "ann@example.c", "ann@@example.com",
        "ann..lee@example.com", "ann@example..com", "ann@1.2.3.256", "ann@1.2.3",
        "ann lee@example.com", "ann@example.com\n"}) {
    EXPECT_FALSE(ValidateEmail(wrong)) << wrong;
  }
}

TEST(TextUtils, ChecksAnyTextWithoutDelay) {
  EXPECT_FALSE(ValidateEmail(std::string(200, 'a') + '!'));
  // Ten million characters would exhaust the stack of a matcher that calls itself for each one.
  // The text has the form of an address, but has to be refused.
  EXPECT_FALSE(ValidateEmail(std::string(10'000'000, 'a') + "@example.com"));
}

TEST(TextUtils, CountsDownInDaysOrHours) {
  struct Case {
    std::int64_t seconds;
    bool show_days;
    const char* text;
  };
  // 90061 seconds are 86400 + 3600 + 60 + 1: 25 hours, or a day and an hour with the minutes and
  // seconds dropped. Days begin at exactly 86400; 86399 still shows hours.
  for (const auto& [seconds, show_days, text] :
       {Case{3725, false, "01:02:05"}, Case{90061, false, "25:01:01"}, Case{90061, true, "1d 1h"},
        Case{86399, true, "23:59:59"}, Case{86400, true, "1d 0h"}, Case{0, true, "00:00:00"}}) {
    EXPECT_EQ(FormatTime(seconds, show_days), text);
  }
  EXPECT_EQ(FormatTime(3725, false, "", SpacedTimeFormat), "01 02 05");
}

TEST(TextUtils, GroupsTheDigitsOfCounts) {
  for (const auto& [count, text] : {std::pair{0, "0"},
                                    {999, "999"},
                                    {-999, "-999"},
                                    {1000, "1,000"},
                                    {-123456, "-123,456"},
                                    {1234567, "1,234,567"}}) {
    EXPECT_EQ(FormatCount(count), text);
  }
}

TEST(TextUtils, ShortensNamesByWholeCharacters) {
  for (const auto& [name, short_name] : {
           std::pair{"Alpha Beta Gamma Delta", "Alpha B. G. D."},
           {"Alpha ", "Alpha"},
           {" Alpha", " A."},
           {"", ""},
           {"Friend 30", "Friend 30"},
           {"Ярославушка Ёлкина", "Ярославушка Ё."},
           {"😀😀 😀😀", "😀😀 😀."},
       }) {
    EXPECT_EQ(GetShortName(name), short_name);
  }
  EXPECT_EQ(GetShortName("Ann", "Lee"), "Ann L.");
  EXPECT_EQ(GetNameForSentence("Élodie-Charlotte"), "Élodie-Charlotte");
  // 17 characters, one over the limit, so the second word shrinks. The name above has exactly 16,
  // though more bytes, and stays.
  EXPECT_EQ(GetNameForSentence("Maximiliane Birch"), "Maximiliane B.");
  EXPECT_EQ(GetNameForSentence("Ярославушка-Владимира"), "Ярославушка-Влад");
  EXPECT_EQ(LimitCharacters("Jürgen", 2), "Jü");
  EXPECT_EQ(LimitCharacters("Jürgen", -1), "Jürgen");
}

}  // namespace
}  // namespace Qtr::Utils::TextUtils
