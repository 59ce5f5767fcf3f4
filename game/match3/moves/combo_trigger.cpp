/*
 * Lists the tiles that a combo hits: a pattern around the tile where the swipe ended, tiles picked
 * at random, or the stones that a super stone takes. The board is the one after the swipe and
 * isn't changed here; a power-up that a combo brings is written into the list instead. The order
 * of the list counts, since `Last()` has to be the tile that was just picked.
 */
#include "game/match3/moves/combo_trigger.h"

#include "game/match3/moves/blast_targets.h"

namespace Glintara::Core::Match3 {

namespace {

// One of the two swiped items has to be `power_up`; this returns the other one. A swipe can go
// either way, so it may lie on either tile.
EItemType GetPartnerOf(EItemType power_up, const SwipeData& swipe, const BoardState& board) {
  const EItemType item = board.Item(swipe.StartTileIndex);
  return item == power_up ? board.Item(swipe.EndTileIndex) : item;
}

}  // namespace

BlastList ComboTrigger::GetBlastedTiles(const SwipeData& swipe, EComboType combo,
                                        const BoardState& board) {
  BlastList blasted(board);
  const Cell center = board.Grid().CellOf(swipe.EndTileIndex);
  switch (combo) {
    case EComboType::DoubleBomb:
      // Everything within two steps.
      blasted.Add(center);
      // With the center, these three groups of four make 13 tiles. Those beyond the edge of the
      // board are left out.
      blasted.AddAround(center, {{1, 0}, {1, 1}, {1, -1}, {2, 0}});
      blasted.AddAround(center, {{-1, 0}, {-1, 1}, {-1, -1}, {-2, 0}});
      blasted.AddAround(center, {{0, 1}, {0, 2}, {0, -1}, {0, -2}});
      break;

    case EComboType::BombAndHorizontalRocket:
      blasted.AddRestOfRow(center);
      for (const Cell neighbor : {center + Cell{0, 1}, center + Cell{0, -1}}) {
        blasted.Add(neighbor);
        blasted.AddRestOfRow(neighbor);
      }
      break;

    case EComboType::BombAndVerticalRocket:
      blasted.AddRestOfColumn(center);
      for (const Cell neighbor : {center + Cell{-1, 0}, center + Cell{1, 0}}) {
        blasted.Add(neighbor);
        blasted.AddRestOfColumn(neighbor);
      }
      break;

    case EComboType::DoubleRocket:
      blasted.AddRestOfRow(center);
      blasted.AddRestOfColumn(center);
      break;

    case EComboType::PropellerAndPowerUp:
      blasted.AddBlockAround(center);
      blasted.Add(PickRandomStone(board, {}, _random));
      blasted.Last().ItemType = GetPartnerOf(EItemType::Propeller, swipe, board);
      break;

    case EComboType::DoublePropeller: {
      blasted.AddBlockAround(center);
      TileSet avoided = TileSet::Of(swipe.StartTileIndex) | TileSet::Of(swipe.EndTileIndex);
      blasted.Add(PickPropellerTarget(board, avoided, _random));
      // Each target joins `avoided` before the next pick, so the three propellers don't share one.
      for (int flying = 2; flying > 0; --flying) {
        avoided.Add(blasted.Last().TileIndex);
        blasted.Add(PickRandomStone(board, avoided, _random));
      }
      break;
    }

    case EComboType::SuperStoneAndPowerUp:
      blasted.Add(GetMostFrequentStones(board, {}));
      TurnInto(GetPartnerOf(EItemType::SuperStone, swipe, board), blasted);
      break;

    case EComboType::DoubleSuperStone:
      blasted.Add(board.Grid().AllTiles());
      break;

    case EComboType::None:
      break;
  }
  return blasted;
}

void ComboTrigger::TurnInto(EItemType power_up, BlastList& blasted) {
  const bool is_rocket = ItemUtils::IsRocket(power_up);
  for (PowerUpBlastData& stone : blasted) {
    // A blocked stone stays in the list as it is: it is still hit, but doesn't become a power-up.
    if (stone.IsBlocked()) continue;
    // Each rocket gets a direction of its own.
    if (is_rocket) {
      power_up = _random.Range(0, 2) == 0 ? EItemType::VerticalRocket : EItemType::HorizontalRocket;
    }
    stone.ItemType = power_up;
  }
}

}  // namespace Glintara::Core::Match3
