/*
 * Queries on the tiles of one match, and its text form, which prints all six places including the
 * unused ones.
 */
#include "game/match3/tiles/match_result.h"

#include <algorithm>

#include "core/text/text.h"

namespace Glintara::Core::Match3 {

bool MatchResult::ContainsTileIndex(int tile) const {
  // Unused places hold -1, so without the first check a search for -1 would succeed.
  return tile >= 0 && std::find(Tiles.begin(), Tiles.end(), tile) != Tiles.end();
}

TileSet MatchResult::CoveredTiles() const {
  TileSet covered;
  for (const int tile : Tiles) {
    if (tile >= 0) covered.Add(tile);
  }
  return covered;
}

std::string MatchResult::ToString() const {
  return Qorvel::Core::Format("{0} => {1},{2},{3},{4},{5},{6}", PatternType, Tiles[0], Tiles[1],
                              Tiles[2], Tiles[3], Tiles[4], Tiles[5]);
}

}  // namespace Glintara::Core::Match3
