/*
 * Pins down the exact texts that ToText and Format produce, since logs and messages should read
 * alike everywhere. The types in Shop live outside the library's namespace, as a caller's types
 * do, and cover enumerations and a class with its own ToString(). The last test looks up cultures
 * instead.
 */
#include "core/text/text.h"

#include <cstdint>
#include <gtest/gtest.h>
#include <limits>
#include <memory>
#include <optional>

#include "core/text/culture_util.h"

namespace Shop {

// The negative member and the gap before 40 leave room for values without a name, such as 7.
enum class Fruit { Unknown = -1, Apple, Pear, Quince = 40 };
enum class Status : std::uint16_t { Ok = 200, NotFound = 404 };

// Calls Format from its own ToString(), so the tests also cover a format inside a conversion.
struct Basket {
  int count = 3;
  std::string ToString() const { return Qorvel::Core::Format("Basket({0})", count); }
};

}  // namespace Shop

// Lists the members of Status by hand. It has to stand before the first use of EnumValues for this
// type, and outside Shop, because a specialization belongs in a namespace that encloses the
// template.
template <>
inline constexpr auto Qorvel::Core::EnumValues<Shop::Status> =
    std::array{Shop::Status::Ok, Shop::Status::NotFound};

namespace Qorvel::Core {
namespace {

TEST(Text, ReadsTheSameInEveryLanguage) {
  // An std::uint8_t reads as a number, because just char itself counts as a letter. 16777216.0f
  // needs eight digits, one more than a float gets, and so turns to an exponent.
  const std::pair<std::string, std::string> cases[] = {
      {ToText(true), "True"},
      {ToText(std::uint8_t{65}), "65"},
      {ToText('A'), "A"},
      {ToText(std::numeric_limits<std::int64_t>::min()), "-9223372036854775808"},
      {ToText(std::numeric_limits<std::uint64_t>::max()), "18446744073709551615"},
      {ToText(0.1 + 0.2), "0.3"},
      {ToText(0.1f), "0.1"},
      {ToText(16777216.0f), "1.677722E+07"},
      {ToText(123456789.5), "123456789.5"},
      {ToText(1e20), "1E+20"},
      {ToText(0.00001), "1E-05"},
      {ToText(0.0001), "0.0001"},
      {ToText(-0.0), "0"},
      {ToText(std::numeric_limits<double>::quiet_NaN()), "NaN"},
      {ToText(-std::numeric_limits<float>::infinity()), "-Infinity"},
      {ToText(std::chrono::sys_days(std::chrono::year(2026) / 12 / 31) + std::chrono::hours(23)),
       "12/31/2026 23:00:00"},
  };
  for (const auto& [text, expected] : cases) EXPECT_EQ(text, expected);
}

TEST(Text, AMemberReadsAsItsNameAndAnyOtherValueAsItsNumber) {
  EXPECT_EQ(ToText(Shop::Fruit::Unknown), "Unknown");
  EXPECT_EQ(ToText(Shop::Fruit::Quince), "Quince");
  EXPECT_EQ(ToText(static_cast<Shop::Fruit>(7)), "7");
  EXPECT_EQ(ToText(static_cast<Shop::Fruit>(-5000)), "-5000");
  EXPECT_EQ(ToText(Shop::Status::NotFound), "NotFound");
}

TEST(Text, WhatMayBeAbsentReadsAsItsValueOrAsNothing) {
  EXPECT_EQ(ToText(std::optional<std::string>()), "");
  EXPECT_EQ(ToText(std::optional(Shop::Basket())), "Basket(3)");
  // A smart pointer has no ToString() of its own, so it is read through to its value, like an
  // optional.
  EXPECT_EQ(ToText(std::make_unique<Shop::Basket>()), "Basket(3)");
  EXPECT_EQ(ToText(static_cast<const char*>(nullptr)), "");
}

TEST(Text, FormatFillsNumberedPlaceholders) {
  EXPECT_EQ(Format("{1}, {0} and {1} {{0}}", 7, Shop::Fruit::Pear), "Pear, 7 and Pear {0}");
  // The width is a minimum: 123 keeps its third digit.
  EXPECT_EQ(Format("{0:00}:{1:00}:{2:000}", 7, 123, -4), "07:123:-004");
  // -0.25 lies exactly halfway and goes to the even digit, 2. The last value first reads "1E+21"
  // and is then written out.
  EXPECT_EQ(Format("{0:0.00} {1:00.0} {2:0.0}", 2.5, -0.25, 1e21),
            "2.50 -00.2 1000000000000000000000.0");
  // One argument is given, so "{1}" has none. The others lack a brace or an index, have a mask
  // with something other than zeros, start the mask with the point, or overflow the index.
  for (const char* malformed : {"{1}", "{", "{0", "}", "{x}", "{-1}", "{}", "{0:", "{0:0", "{0:1}",
                                "{0:.0}", "{0:0.1}", "{99999999999999999999}"}) {
    EXPECT_THROW(Format(malformed, "one"), FormatError) << malformed;
  }
}

TEST(CultureUtil, KnowsWhatTheDeviceKnows) {
  // Every C library has the "C" locale, so this doesn't depend on what is installed.
  EXPECT_TRUE(Util::CultureUtil::GetCultureInfo("C"));
  EXPECT_FALSE(Util::CultureUtil::GetCultureInfo("xx-XX"));
}

}  // namespace
}  // namespace Qorvel::Core
