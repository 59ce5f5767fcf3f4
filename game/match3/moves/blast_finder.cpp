/*
 * Turns a power-up into the list of tiles that it hits, and remembers them in `_hit` for the rest
 * of the move. Propellers that go off later in the move avoid those tiles, so Reset has to come
 * between moves.
 */
#include "game/match3/moves/blast_finder.h"

#include "game/match3/moves/blast_targets.h"

namespace Glintara::Core::Match3 {

BlastList BlastFinder::GetBlastedTiles(EItemType power_up, int tile, const BoardState& board,
                                       TileSet used) {
  _hit.Add(tile);

  BlastList blasted(board);
  const Cell center = board.Grid().CellOf(tile);
  switch (power_up) {
    case EItemType::Bomb:
      blasted.AddBlockAround(center);
      break;
    case EItemType::HorizontalRocket:
      blasted.AddRestOfRow(center);
      break;
    case EItemType::VerticalRocket:
      blasted.AddRestOfColumn(center);
      break;
    case EItemType::Propeller:
      blasted.AddNeighbors(center);
      // The neighbours are added first so that the target is sought elsewhere. It comes last in
      // the list, and can repeat a tile if no power-up or stone is left to aim at.
      blasted.Add(PickPropellerTarget(board, used | _hit | blasted.Tiles(), _random));
      break;
    case EItemType::SuperStone:
      blasted.Add(GetMostFrequentStones(board, used));
      break;
    default:
      break;
  }
  _hit |= blasted.Tiles();
  return blasted;
}

// Neither reads nor extends `_hit`.
BlastList BlastFinder::GetBlastedTilesForSuperStone(EItemType color, const BoardState& board) {
  BlastList blasted(board);
  blasted.Add(board.TilesWith(color));
  return blasted;
}

}  // namespace Glintara::Core::Match3
