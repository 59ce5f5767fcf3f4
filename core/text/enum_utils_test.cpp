/*
 * Splits a flag value into its members, including one in the highest bit.
 */
#include "core/text/enum_utils.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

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

// Last lies outside the default range of -32 to 127, so the values are listed, ahead of their
// first use.
template <>
inline constexpr auto Qorvel::Core::EnumValues<Qorvel::Core::Util::Feature> = [] {
  using enum Util::Feature;
  return std::array{None, Chat, Gifts, Clubs, Social, Last};
}();

namespace Qorvel::Core::Util {
namespace {

using testing::ElementsAre;

TEST(EnumUtils, FlagsAreTakenApart) {
  using enum Feature;
  // Bits 31, 2 and 0. Social is set too, but combines two bits.
  const auto value = static_cast<Feature>(0x80000005);
  EXPECT_THAT(GetFlags(value), ElementsAre(Chat, Clubs, Last));
  EXPECT_THAT(GetFlags(value, true, true), ElementsAre(None, Chat, Clubs, Social, Last));
}

}  // namespace
}  // namespace Qorvel::Core::Util
