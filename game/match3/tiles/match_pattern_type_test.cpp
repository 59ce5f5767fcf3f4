/*
 * Checks that numbers outside the enum get the facts of None instead of reading past the table.
 */
#include "game/match3/tiles/match_pattern_type.h"

#include <gtest/gtest.h>

namespace Glintara::Core::Match3 {
namespace {

TEST(MatchPatternUtils, AnUnknownPatternIsWorthNothing) {
  // The last pattern is number 11, so -1 and 12 lie just outside on either side.
  for (const int number : {-1, 12, 1000}) {
    const auto pattern = static_cast<EMatchPatternType>(number);
    EXPECT_EQ(MatchPatternUtils::GetPriority(pattern), 0) << number;
    EXPECT_EQ(MatchPatternUtils::GetSpawnedItem(pattern), EItemType::None) << number;
  }
}

}  // namespace
}  // namespace Glintara::Core::Match3
