#include "game/match3/tiles/match_pattern_type.h"

namespace Glintara::Core::Match3 {

int MatchPatternUtils::GetPriority(EMatchPatternType pattern) {
  switch (pattern) {
    case EMatchPatternType::Horizontal6Match:
    case EMatchPatternType::Vertical6Match:
      return 100;
    case EMatchPatternType::Horizontal5Match:
    case EMatchPatternType::Vertical5Match:
      return 90;
    case EMatchPatternType::TShapeMatch:
    case EMatchPatternType::LShapeMatch:
      return 80;
    case EMatchPatternType::Horizontal4Match:
    case EMatchPatternType::Vertical4Match:
      return 70;
    case EMatchPatternType::SquareMatch:
      return 60;
    case EMatchPatternType::Horizontal3Match:
    case EMatchPatternType::Vertical3Match:
      return 1;
    case EMatchPatternType::None:
      break;
  }
  return 0;
}

EItemType MatchPatternUtils::GetSpawnedItem(EMatchPatternType pattern) {
  switch (pattern) {
    case EMatchPatternType::Horizontal6Match:
    case EMatchPatternType::Vertical6Match:
    case EMatchPatternType::Horizontal5Match:
    case EMatchPatternType::Vertical5Match:
      return EItemType::SuperStone;
    case EMatchPatternType::TShapeMatch:
    case EMatchPatternType::LShapeMatch:
      return EItemType::Bomb;
    case EMatchPatternType::Horizontal4Match:
      return EItemType::HorizontalRocket;
    case EMatchPatternType::Vertical4Match:
      return EItemType::VerticalRocket;
    case EMatchPatternType::SquareMatch:
      return EItemType::Propeller;
    case EMatchPatternType::Horizontal3Match:
    case EMatchPatternType::Vertical3Match:
    case EMatchPatternType::None:
      break;
  }
  return EItemType::None;
}

bool MatchPatternUtils::CanBlast(EMatchPatternType pattern) {
  return pattern == EMatchPatternType::Horizontal3Match ||
         pattern == EMatchPatternType::Vertical3Match;
}

bool MatchPatternUtils::CanMerge(EMatchPatternType pattern) {
  return pattern != EMatchPatternType::None && !CanBlast(pattern);
}

}  // namespace Glintara::Core::Match3
