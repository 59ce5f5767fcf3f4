/*
 * Holds the rules of the match shapes: how they rank, what they turn into, and which tiles a
 * result covers. Priority and spawned item are looked up from the pattern alone, and CanMerge
 * agrees with GetSpawnedItem on which patterns make a power-up. Unused places in Tiles hold -1,
 * which the tile queries have to leave out.
 */
#include "game/match3/board/match_result.h"

#include <algorithm>

#include "core/errors/text.h"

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
      // Above the 0 of None, but below each shape that makes a power-up.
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
      // Fives and sixes give the same item, though they rank 90 and 100.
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
  // None neither blasts nor merges, so a pattern without a spawned item is never taken for a
  // merge.
  return pattern != EMatchPatternType::None && !CanBlast(pattern);
}

bool MatchResult::ContainsTileIndex(int tile) const {
  // Without the check for negative numbers, -1 would be found among the unused places.
  return tile >= 0 && std::find(Tiles.begin(), Tiles.end(), tile) != Tiles.end();
}

TileSet MatchResult::CoveredTiles() const {
  TileSet covered;
  for (const int tile : Tiles) {
    // A line of three with 2,1,0,-1,-1,-1 covers just tiles 0, 1 and 2.
    if (tile >= 0) covered.Add(tile);
  }
  return covered;
}

// The unused places are printed too, so the text has six numbers whatever the shape.
std::string MatchResult::ToString() const {
  return Qorvel::Core::Format("{0} => {1},{2},{3},{4},{5},{6}", PatternType, Tiles[0], Tiles[1],
                              Tiles[2], Tiles[3], Tiles[4], Tiles[5]);
}

}  // namespace Glintara::Core::Match3
