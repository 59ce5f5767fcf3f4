/*
 * Checks Base64 in both directions for each length of the last group, then the web alphabet and
 * texts that must be refused.
 */
#include "core/values/base64.h"

#include <gmock/gmock.h>

namespace Qorvel::Core::Util {
namespace {

using testing::Optional;

TEST(Base64, ReadsWhatItWritesAndBothAlphabets) {
  using namespace std::string_literals;
  // The s suffix keeps the zero byte at the start of the last case.
  for (const auto& [bytes, text] : {std::pair(""s, ""),
                                    {"a"s, "YQ=="},
                                    {"ab"s, "YWI="},
                                    {"abc"s, "YWJj"},
                                    {"\0\xfb\xff\xfe"s, "APv//g=="}}) {
    EXPECT_EQ(ToBase64(bytes), text);
    EXPECT_THAT(FromBase64(text), Optional(bytes));
  }
  EXPECT_THAT(FromBase64("APv__g"), Optional("\0\xfb\xff\xfe"s));
  // A lone letter, padding in the middle, a space, a line break and a letter outside ASCII.
  for (const char* text : {"Y", "YQ==YQ==", "Y Q=", "YWJj\n", "é"}) {
    EXPECT_EQ(FromBase64(text), std::nullopt) << text;
  }
}

}  // namespace
}  // namespace Qorvel::Core::Util
