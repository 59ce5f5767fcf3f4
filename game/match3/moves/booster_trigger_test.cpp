/*
 * Checks which tiles each booster affects, and in what order, by comparing plain tile lists on
 * drawn boards. Fixed patterns are compared exactly. The meteors are random, so they are thrown
 * many times and judged by what holds in each round and by the range that all rounds cover
 * together.
 */
#include "game/match3/moves/booster_trigger.h"

#include <algorithm>
#include <cstdlib>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <map>
#include <set>

#include "core/text/enum_name.h"
#include "game/match3/moves/booster_type.h"
#include "game/match3/moves/moves_fixture.h"
#include "game/match3/tiles/board_drawing.h"

namespace Glintara::Core::Match3 {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using enum EBoosterType;

TEST(AllBoosters, HasEveryBooster) {
  // The number just past the table must have no name. A booster added to the enum but not to the
  // table fails here, which the table's own order check can't notice.
  EXPECT_EQ(Qorvel::Core::EnumName(static_cast<EBoosterType>(AllBoosters.size())), "");
}

class BoosterTriggerTest : public testing::Test {
 protected:
  std::vector<int> Blast(EBoosterType booster, int tile, const Board& board) {
    return TilesOf(_trigger.GetBlastedTiles(booster, tile, board));
  }

  // The single red stone, on tile 4, gives a color that occurs just once.
  const Board _board = DrawBoard({
      "GYGYGYGY",
      "YGYGYGYG",
      "GYGYGYGY",
      "YGYGYGYG",
      "GYGYGYGY",
      "YGYGYGYG",
      "GYGYGYGY",
      "YGYGRGYG",
  });
  Engine::Random _random{1};
  BoosterTrigger _trigger{_random};
};

TEST_F(BoosterTriggerTest, Patterns) {
  EXPECT_THAT(Blast(Hammer, 9, _board), ElementsAre(9, 8, 10, 1, 17));
  EXPECT_THAT(Blast(Hammer, 0, _board), ElementsAre(0, 1, 8));
  EXPECT_THAT(Blast(Lightning, 42, _board), ElementsAre(2, 10, 18, 26, 34, 42, 50, 58));
  // Aimed at the left edge, the blast still starts at the middle columns 3 and 4, tiles 11 and 12.
  EXPECT_THAT(Blast(LineBomb, 8, _board), ElementsAre(11, 12, 10, 13, 9, 14, 8, 15));
  EXPECT_THAT(Blast(Triceratops, 0, _board),
              ElementsAre(0, 8, 1, 9, 2, 10, 3, 11, 4, 12, 5, 13, 6, 14, 7, 15));
  EXPECT_THAT(Blast(Ice, 9, _board), ElementsAre(9, 8, 10, 1, 0, 2, 17, 16, 18));
  EXPECT_THAT(Blast(Ivy, 4, _board), ElementsAre(4));
  EXPECT_THAT(Blast(Mine, 9, _board), ElementsAre(9, 8, 10));
  EXPECT_THAT(Blast(Mine, 8, _board), ElementsAre(8, 9, 10));
  EXPECT_THAT(Blast(Mine, 15, _board), ElementsAre(15, 14, 13));
  EXPECT_THAT(Blast(Tornado, 9, _board), IsEmpty());
}

TEST_F(BoosterTriggerTest, EveryBoosterHitsAsManyTilesAsItsFactsSay) {
  for (const BoosterFacts& booster : AllBoosters) {
    std::set<std::ptrdiff_t> counts;
    for (int tile = 0; tile < 64; ++tile) {
      counts.insert(std::ssize(Blast(booster.Type, tile, _board)));
    }
    // The set is sorted, so its ends are the fewest and the most tiles. They need only lie within
    // the limits: ivy reaches 32 tiles at most here, while 64 are allowed.
    EXPECT_LE(booster.Tiles.Least, *counts.begin()) << Qorvel::Core::EnumName(booster.Type);
    EXPECT_LE(*counts.rbegin(), booster.Tiles.Most) << Qorvel::Core::EnumName(booster.Type);
  }
}

TEST_F(BoosterTriggerTest, SlingShotBlastsTheMostFrequentColorBesidesItsTarget) {
  const Board board = DrawBoard({"RRBB", "GBRY"});
  // Red and blue have three stones each besides the target; the expected choice is blue.
  EXPECT_THAT(Blast(SlingShot, 0, board), ElementsAre(0, 7, 6, 1));
  // The blue stone at which the slingshot is aimed doesn't count, so there are more red ones.
  EXPECT_THAT(Blast(SlingShot, 1, board), ElementsAre(1, 5, 4, 2));
  EXPECT_THAT(Blast(SlingShot, 0, DrawBoard({"..", "G."})), ElementsAre(0));
}

TEST_F(BoosterTriggerTest, MeteorsNeverHitATileTwice) {
  std::set<int> centers_of_the_first;
  int closest = 8;  // the smallest distance between the meteors of rows 4 and 6, in columns
  for (int round = 0; round < 500; ++round) {
    const std::vector<int> tiles = Blast(Meteor, 0, _board);
    ASSERT_EQ(std::set<int>(tiles.begin(), tiles.end()).size(), 15u);
    centers_of_the_first.insert(tiles.front());
    std::map<int, int> columns;  // by row
    // Each meteor adds its center and then four neighbors, all on the board, so the centers are at
    // 0, 5 and 10.
    for (const int center : {tiles[0], tiles[5], tiles[10]}) columns[center / 8] = center % 8;
    closest = std::min(closest, std::abs(columns[4] - columns[6]));
  }
  // Less than 2 would bring the meteors too close; more would mean that allowed columns are never
  // chosen.
  EXPECT_EQ(closest, 2);
  // Any of the three comes first, anywhere in its row but at the edges.
  EXPECT_THAT(centers_of_the_first,
              ElementsAre(9, 10, 11, 12, 13, 14, 33, 34, 35, 36, 37, 38, 49, 50, 51, 52, 53, 54));
}

TEST_F(BoosterTriggerTest, NarrowBoardsGetFewerMeteors) {
  const Board narrow = DrawBoard({"GYG", "GYG", "GYG", "GYG", "GYG", "GYG", "GYG", "GYG"});
  // Only column 1 is away from the edges, so the meteor of row 6 finds no free column: two meteors
  // of five tiles remain.
  EXPECT_THAT(Blast(Meteor, 0, narrow), SizeIs(10));
}

}  // namespace
}  // namespace Glintara::Core::Match3
