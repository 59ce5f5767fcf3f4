/*
 * Answers questions about match patterns. Priority and spawned item come from one table indexed by
 * the enum's number, so a new pattern needs its row at the same position.
 */
#include "game/match3/tiles/match_pattern_type.h"

#include <iterator>

namespace Glintara::Core::Match3 {

namespace {

struct PatternFacts {
  int Priority = 0;
  EItemType SpawnedItem = EItemType::None;
};

/// In the order of `EMatchPatternType`.
constexpr PatternFacts AllPatterns[] = {
    {},
    {1},
    {1},
    {70, EItemType::VerticalRocket},
    {90, EItemType::SuperStone},
    {100, EItemType::SuperStone},
    {70, EItemType::HorizontalRocket},
    {90, EItemType::SuperStone},
    {100, EItemType::SuperStone},
    {60, EItemType::Propeller},
    {80, EItemType::Bomb},
    {80, EItemType::Bomb},
};

/// A number that is no pattern has the facts of `None`.
const PatternFacts& FactsOf(EMatchPatternType pattern) {
  // A negative number turns into a huge index here, so the one comparison below catches both ends:
  // -1 as well as 12, the first number after the last row.
  const auto index = static_cast<std::size_t>(pattern);
  return AllPatterns[index < std::size(AllPatterns) ? index : 0];
}

}  // namespace

int MatchPatternUtils::GetPriority(EMatchPatternType pattern) {
  return FactsOf(pattern).Priority;
}

EItemType MatchPatternUtils::GetSpawnedItem(EMatchPatternType pattern) {
  return FactsOf(pattern).SpawnedItem;
}

// CanMerge() builds on this: a pattern added to the enum counts as merging unless it is listed
// here.
bool MatchPatternUtils::CanBlast(EMatchPatternType pattern) {
  return pattern == EMatchPatternType::Horizontal3Match ||
         pattern == EMatchPatternType::Vertical3Match;
}

bool MatchPatternUtils::CanMerge(EMatchPatternType pattern) {
  return pattern != EMatchPatternType::None && !CanBlast(pattern);
}

}  // namespace Glintara::Core::Match3
