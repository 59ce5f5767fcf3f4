/*
 * Tests which combo two items make and which tiles each combo hits. Boards are drawn as text with
 * the bottom row last, so tile 0 is the first character of the last line, and the tiles count to
 * the right and then upward. Where propellers pick at random, the boards have so few stones that
 * the targets are known whatever the numbers are.
 */
#include "game/match3/moves/combo_trigger.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/match3/moves/moves_fixture.h"
#include "game/match3/tiles/board_drawing.h"

namespace Glintara::Core::Match3 {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using enum EComboType;

TEST(ComboUtils, EveryTwoPowerUpsMakeACombo) {
  using enum EItemType;
  // In this test, `None` is the item, as the inner `using enum` hides the outer one. That's why
  // the combos are spelled out in full.
  const struct {
    EItemType Item1, Item2;
    EComboType Combo;
  } cases[] = {
      {Bomb, Bomb, EComboType::DoubleBomb},
      {Bomb, HorizontalRocket, EComboType::BombAndHorizontalRocket},
      {Bomb, VerticalRocket, EComboType::BombAndVerticalRocket},
      {Bomb, Propeller, EComboType::PropellerAndPowerUp},
      {Propeller, VerticalRocket, EComboType::PropellerAndPowerUp},
      {Propeller, Propeller, EComboType::DoublePropeller},
      {HorizontalRocket, HorizontalRocket, EComboType::DoubleRocket},
      {HorizontalRocket, VerticalRocket, EComboType::DoubleRocket},
      {SuperStone, Propeller, EComboType::SuperStoneAndPowerUp},
      {SuperStone, Bomb, EComboType::SuperStoneAndPowerUp},
      {SuperStone, SuperStone, EComboType::DoubleSuperStone},
      {Red, Bomb, EComboType::None},
      {SuperStone, None, EComboType::None},
  };
  // Each pair is asked both ways round, as a swipe can go in either direction.
  for (const auto& [item1, item2, combo] : cases) {
    EXPECT_EQ(ComboUtils::GetComboType(item1, item2), combo);
    EXPECT_EQ(ComboUtils::GetComboType(item2, item1), combo);
  }
}

class ComboTriggerTest : public testing::Test {
 protected:
  std::vector<PowerUpBlastData> Blast(EComboType combo, int start, int end, const Board& board) {
    const BoardState state(board);
    const BlastList blasted =
        _trigger.GetBlastedTiles({.StartTileIndex = start, .EndTileIndex = end}, combo, state);
    return {blasted.begin(), blasted.end()};
  }

  std::vector<int> Tiles(EComboType combo, int start, int end, const Board& board) {
    return TilesOf(Blast(combo, start, end, board));
  }

  const Board _stones = DrawBoard({
      "GYGYG",
      "YGYGY",
      "GYGYG",
      "YGYGY",
      "GYGYG",
  });
  // googletest builds a new fixture for each test, so each one starts from the same numbers.
  Engine::Random _random{1};
  ComboTrigger _trigger{_random};
};

TEST_F(ComboTriggerTest, PatternsLieAroundTheEndOfTheSwipe) {
  // Tile 12 is the middle of the board. A step right adds 1 and a step up adds 5, so after the
  // center come 13, 18, 8 and 14 on the right, then the four on the left, then those above and
  // below.
  EXPECT_THAT(Tiles(DoubleBomb, 11, 12, _stones),
              ElementsAre(12, 13, 18, 8, 14, 11, 16, 6, 10, 17, 22, 7, 2));
  // In the corner, 7 of the 13 tiles are off the board.
  EXPECT_THAT(Tiles(DoubleBomb, 1, 0, _stones), ElementsAre(0, 1, 6, 2, 5, 10));
  EXPECT_THAT(Tiles(DoubleRocket, 11, 12, _stones), ElementsAre(11, 13, 10, 14, 17, 7, 22, 2));
  // The blast hits three rows or columns, or two at the edge of the board.
  EXPECT_THAT(Tiles(BombAndHorizontalRocket, 11, 12, _stones),
              ElementsAre(11, 13, 10, 14, 17, 16, 18, 15, 19, 7, 6, 8, 5, 9));
  EXPECT_THAT(Tiles(BombAndHorizontalRocket, 1, 0, _stones),
              ElementsAre(1, 2, 3, 4, 5, 6, 7, 8, 9));
  EXPECT_THAT(Tiles(BombAndVerticalRocket, 11, 12, _stones),
              ElementsAre(17, 7, 22, 2, 11, 16, 6, 21, 1, 13, 18, 8, 23, 3));
  EXPECT_THAT(Tiles(BombAndVerticalRocket, 3, 4, _stones),
              ElementsAre(9, 14, 19, 24, 3, 8, 13, 18, 23));
  EXPECT_THAT(Tiles(DoubleSuperStone, 3, 4, _stones), SizeIs(25));
}

TEST_F(ComboTriggerTest, PropellerCarriesItsPartnerToAStone) {
  const Board board = DrawBoard({"....", "x...", "o..R"});
  // The propeller lies on 0 and the bomb on 4, so one swipe ends on each of them. The bomb is
  // carried both times.
  for (const auto& [start, end] : {std::pair(0, 4), std::pair(4, 0)}) {
    const std::vector<PowerUpBlastData> blasted = Blast(PropellerAndPowerUp, start, end, board);
    EXPECT_THAT(blasted, SizeIs((end == 0 ? 3 : 5) + 1));  // the tiles around the end, too
    EXPECT_EQ(blasted.back().TileIndex, 3);
    EXPECT_EQ(blasted.back().ItemType, EItemType::Bomb);
  }
}

TEST_F(ComboTriggerTest, TwoPropellersFlyToThreeTargets) {
  // The first propeller flies to a power-up, if there is another one.
  const Board board = DrawBoard({"o...G", ".....", "xx..R"});
  std::vector<int> tiles = Tiles(DoublePropeller, 0, 1, board);
  EXPECT_THAT(tiles, SizeIs(5 + 3));
  tiles.erase(tiles.begin(), tiles.begin() + 5);
  EXPECT_EQ(tiles[0], 10);
  EXPECT_THAT(tiles, testing::UnorderedElementsAre(10, 4, 14));
}

TEST_F(ComboTriggerTest, SuperStoneTurnsStonesIntoItsPartner) {
  // Red leads with 8 stones against 3 yellow and 2 blue ones. Tile 14 is the red stone at the top
  // right.
  Board board = DrawBoard({"RBRBR", "RYRYR", "*|RYR"});
  board.SetObstacle(14, EObstacleType::Ivy);
  int vertical = 0;
  int horizontal = 0;
  const std::vector<PowerUpBlastData> blasted = Blast(SuperStoneAndPowerUp, 1, 0, board);
  EXPECT_THAT(blasted, SizeIs(8));
  for (const PowerUpBlastData& hit : blasted) {
    // What lies under ivy stays a stone; each of the others becomes a rocket of its own kind.
    EXPECT_EQ(hit.ItemType == EItemType::Red, hit.TileIndex == 14);
    if (hit.ItemType == EItemType::VerticalRocket) ++vertical;
    if (hit.ItemType == EItemType::HorizontalRocket) ++horizontal;
  }
  EXPECT_EQ(vertical + horizontal, 7);
  // This rests on the seed: seven draws could also come out all alike.
  EXPECT_GT(vertical, 0);
  EXPECT_GT(horizontal, 0);
  EXPECT_THAT(Blast(SuperStoneAndPowerUp, 1, 0, DrawBoard({"*o", ".."})), IsEmpty());
}

}  // namespace
}  // namespace Glintara::Core::Match3
