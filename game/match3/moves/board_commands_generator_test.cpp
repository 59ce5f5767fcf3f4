/*
 * Plays swipes, taps, boosters and obstacle removals on hand-made boards and checks the log,
 * score, meters and final state that come out. Tests edit the fixture's board in place, ask the
 * generator for a play, and read its log as text through `Describe` or pick single commands with
 * `CommandAt`. The generator reads that same board but leaves it unchanged, so several plays in a
 * test start from one position. A play is returned by reference and overwritten by the next one,
 * so it has to be checked or copied before.
 */
#include "game/match3/moves/board_commands_generator.h"

#include <chrono>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <string>
#include <utility>
#include <vector>

#include "engine/runtime/clock.h"
#include "engine/runtime/random.h"
#include "game/match3/moves/booster_type.h"
#include "game/match3/moves/moves_fixture.h"
#include "game/match3/tiles/board_drawing.h"
#include "game/match3/tiles/tile_serialize_utils.h"
#include "testing/allocations.h"

namespace Glintara::Core::Match3 {
namespace {

using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::Field;
using testing::FieldsAre;
using testing::Gt;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;
using enum EItemType;

/// A board without matches but with valid moves, on which each color lies next to every other.
Board TutorialBoard() {
  // The top row comes first and tile 0 lies at the bottom left, so an index is row * 8 + column:
  // 27 is row 3, column 3, a red stone.
  return DrawBoard({
      "RBGRBGRB",
      "YPOYPYYP",
      "GRGRBGPY",
      "OYPBPOBG",
      "ROBRBGRB",
      "YPOYPOYP",
      "GRBRBGRB",
      "OYPYPOPY",
  });
}

/// No swap brings three equal stones together.
Board LockedBoard() {
  // Five colors repeat along the rows, and each row starts three colors after the one above. Equal
  // stones are thus never closer than a knight's move, while a swap needs two of them in one line,
  // at most two tiles apart.
  return DrawBoard({
      "YPRGBYPR",
      "GBYPRGBY",
      "PRGBYPRG",
      "BYPRGBYP",
      "RGBYPRGB",
      "YPRGBYPR",
      "GBYPRGBY",
      "PRGBYPRG",
  });
}

// Clock and random numbers start from fixed values, so tests can expect the exact colors of new
// stones.
class BoardCommandsGeneratorTest : public testing::Test {
 protected:
  // Writes straight into the board; nothing matches or falls. Where the new stones would complete
  // a line too early, the test has to recolor a neighbor.
  void Put(EItemType item, std::initializer_list<int> tiles) {
    for (const int tile : tiles) _board.SetItemAtIndex(tile, item);
  }

  const PlayData& Swipe(int start, int end) {
    return _generator.GetPlayData(SwipeData{start, end});
  }

  Board _board = TutorialBoard();
  MoveSettings _settings{.ColorWeights = AllColorsAlike,
                         .ScoreMultiplier = 10,
                         .MeterSizes = {.Attack = 3, .Score = 3, .Defence = 4}};
  Engine::SteppedClock _clock{Engine::UtcTime(std::chrono::milliseconds(1'700'000'000'000))};
  Engine::Random _random{1};
  // Stays the last member: it is built from those above, which must exist by then.
  BoardCommandsGenerator _generator{_board, _settings, _clock, _random};
};

TEST_F(BoardCommandsGeneratorTest, SwipeIsPlayedOutDownToTheLastStone) {
  const PlayData& play = Swipe(27, 35);
  EXPECT_THAT(Describe(play.Moves),
              ElementsAre("27 <> 35", "match 28 27 26", "34 > 26", "35 > 27", "36 > 28", "42 > 34",
                          "43 > 35", "44 > 36", "50 > 42", "51 > 43", "52 > 44", "58 > 50",
                          "59 > 51", "60 > 52", "58 Green", "59 Orange", "60 Orange"));
  EXPECT_TRUE(play.IsValid);
  // Three blue stones at 10 points each. Blue fills the score meter, which holds just 3.
  EXPECT_EQ(play.Score, 30);
  EXPECT_THAT(play.BoosterFillCounts, FieldsAre(0, 3, 0));
  EXPECT_FALSE(play.HasExtraMove);
  EXPECT_EQ(play.BoardLastState[58], 20000011);
  EXPECT_EQ(_board.Tiles(), TutorialBoard().Tiles());
}

TEST_F(BoardCommandsGeneratorTest, RocketFliesTheWayOfTheSwipeAndEarnsAMove) {
  // Tiles 9 and 11 are red on the tutorial board and would match with the red stone on 10 before
  // the swipe, so they change color.
  Put(Red, {0, 1, 3, 10});
  Put(Yellow, {2});
  Put(Pink, {9});
  Put(Green, {11});
  const PlayData& play = Swipe(10, 2);
  // The stones form a line along the row, but the swipe was vertical: so is the rocket, and it
  // appears where the finger has ended.
  EXPECT_EQ(Describe(play.Moves)[1], "merge 2 3 1 0: 2 VerticalRocket");
  EXPECT_TRUE(play.HasExtraMove);

  _board.SetTiles(TutorialBoard().Tiles());
  Put(Red, {2, 10, 26, 17});
  Put(Green, {9});
  EXPECT_EQ(Describe(Swipe(17, 18).Moves)[1], "merge 10 18 26 2: 18 HorizontalRocket");
}

TEST_F(BoardCommandsGeneratorTest, CascadesMergeAndEarnAMoveToo) {
  // Three yellow stones leave column 2, and the red one above them completes a line of four.
  Put(Red, {0, 1, 3, 26});
  Put(Yellow, {2, 10, 17});
  Put(Green, {8, 9, 11, 16, 18, 19, 25, 34});
  const PlayData& play = Swipe(17, 18);
  // No swipe sets the direction in a cascade, so the rocket lies along its line: horizontal for
  // this row, vertical for the column further down.
  EXPECT_THAT(Describe(play.Moves), Contains("merge 2 3 1 0: 2 HorizontalRocket"));
  EXPECT_TRUE(play.HasExtraMove);

  // The column closes where a yellow stone has kept four red ones apart.
  _board.SetTiles(TutorialBoard().Tiles());
  // Yellow arrives on 18 and completes 16 to 18. Once it is gone, the red stones of 26 and 34 fall
  // onto 18 and 26 and join those on 2 and 10.
  Put(Red, {2, 10, 26, 34});
  Put(Yellow, {17});
  Put(Pink, {9, 11});
  EXPECT_THAT(Describe(Swipe(19, 18).Moves), Contains("merge 10 18 26 2: 10 VerticalRocket"));
}

TEST_F(BoardCommandsGeneratorTest, ActionsThatDoNothingLeaveAnEmptyLog) {
  Put(Bomb, {9, 10});
  Put(None, {20});
  _board.SetObstacle(9, EObstacleType::Ice);
  // The braced list copies each play, which keeps it from being overwritten by the next call.
  for (const PlayData& play :
       {Swipe(10, 9), Swipe(9, 8), Swipe(19, 20), Swipe(-1, 3), _generator.GetPlayData(0),
        _generator.GetPlayData(9), _generator.GetPlayData(20), _generator.GetPlayData(-1),
        _generator.GetPlayData(EBoosterType::Shield, 0)}) {
    EXPECT_THAT(play.Moves, IsEmpty());
    EXPECT_FALSE(play.IsValid);
    EXPECT_EQ(play.Score, 0);
    EXPECT_EQ(play.BoardLastState, _generator.GetBoardLastState());
  }
}

TEST_F(BoardCommandsGeneratorTest, EveryActionStartsAfresh) {
  Put(Propeller, {9});
  Put(SuperStone, {40});
  PlayData& play = _generator.GetPlayData(9);
  EXPECT_EQ(Describe(play.Moves)[0], "Propeller 9: 8 10 1 17 40");
  // `play` refers to the generator's own data, so the next call must clear this mark, and the
  // change shows through the same reference.
  play.HasTap = true;

  // The first flight was never played back: the propeller flies to the super stone again.
  EXPECT_EQ(Describe(_generator.GetPlayData(9).Moves)[0], "Propeller 9: 8 10 1 17 40");
  EXPECT_FALSE(play.HasTap);
}

TEST_F(BoardCommandsGeneratorTest, SwipeWithoutAMatchIsTakenBack) {
  const PlayData& play = Swipe(0, 1);
  // The swipe is logged all the same, with `><` in place of the `<>` of a valid one.
  EXPECT_THAT(Describe(play.Moves), ElementsAre("0 >< 1"));
  EXPECT_FALSE(play.IsValid);
  EXPECT_EQ(play.BoardLastState[0], 60000011);
}

TEST_F(BoardCommandsGeneratorTest, SwipedPowerUpGoesOffWhereItArrivesAndBeforeTheMatch) {
  // The blue stones of tiles 26 to 28 match, as the rocket makes room for the middle one.
  Put(VerticalRocket, {27});
  const std::vector<std::string> log = Describe(Swipe(27, 35).Moves);
  EXPECT_EQ(log[0], "27 <> 35");
  // Tile 27 is in this blast and also in the match that follows, with no fall between the two.
  EXPECT_EQ(log[1], "VerticalRocket 35: 43 27 51 19 59 11 3");
  EXPECT_EQ(log[2], "match 28 27 26");
}

TEST_F(BoardCommandsGeneratorTest, SwipedSuperStoneTakesTheColorThatItMeets) {
  Put(SuperStone, {9});
  Put(Orange, {10});
  for (const PlayData& play : {Swipe(9, 10), Swipe(10, 9)}) {
    const auto trigger = CommandAt<TriggerPowerUpCommand>(play.Moves, 1);
    EXPECT_THAT(trigger.Blasted, SizeIs(Gt(1)));
    EXPECT_THAT(trigger.Blasted, Each(Field(&PowerUpBlastData::ItemType, Orange)));
  }
}

TEST_F(BoardCommandsGeneratorTest, PowerUpsSetOffEachOther) {
  // The bombs lie on a diagonal, each within the 3 by 3 block around the one before.
  Put(Bomb, {9, 18, 27});
  _board.SetObstacle(27, EObstacleType::Ice);
  const PlayData& play = _generator.GetPlayData(9);
  const std::vector<std::string> log = Describe(play.Moves);
  EXPECT_EQ(log[0], "Bomb 9: 8 10 1 0 2 17 16 18");
  EXPECT_EQ(log[1], "Bomb 18: 17 19 10 9 11 26 25 27(Ice)");
  // The blast took only the ice of the third stone.
  EXPECT_THAT(log[2], HasSubstr(" > "));
  EXPECT_THAT(play.BoardLastState, Contains(70000011));
  // 11 stones lay around the two, some of them around both: each counts once.
  EXPECT_EQ(play.Score, 110);
}

TEST_F(BoardCommandsGeneratorTest, MineForfeitsWhatTheMoveEarned) {
  _board.SetObstacle(26, EObstacleType::Mine);
  const PlayData& play = Swipe(27, 35);
  // The 17 commands of the same swipe without a mine, and the mine's own right after the swap.
  EXPECT_THAT(Describe(play.Moves), SizeIs(18));
  EXPECT_EQ(Describe(play.Moves)[1], "mine");
  EXPECT_TRUE(PlayData::HitsMineObstacle(play.Moves));
  EXPECT_EQ(play.Score, 0);
  EXPECT_THAT(play.BoosterFillCounts, FieldsAre(0, 0, 0));
  EXPECT_TRUE(play.IsValid);
}

TEST_F(BoardCommandsGeneratorTest, IceSavesAMatchedStone) {
  _board.SetObstacle(26, EObstacleType::Ice);
  const PlayData& play = Swipe(27, 35);
  EXPECT_EQ(play.BoardLastState[26], 30000011);
  // The ice takes the hit for the stone on 26, so only two stones score and fill the meter.
  EXPECT_EQ(play.Score, 20);
  EXPECT_THAT(play.BoosterFillCounts, FieldsAre(0, 2, 0));
}

TEST_F(BoardCommandsGeneratorTest, PropellerDropsItsPartnerFirst) {
  Put(Propeller, {9});
  Put(Bomb, {10, 1});
  const PlayData& play = Swipe(9, 10);
  const auto combo = CommandAt<TriggerComboCommand>(play.Moves, 1);
  const auto bomb = CommandAt<TriggerPowerUpCommand>(play.Moves, 2);
  EXPECT_EQ(bomb.PowerUp, Bomb);
  // The combo lists the propeller's destination last. The partner goes off there before the other
  // bomb, on 1, can have its turn.
  EXPECT_EQ(bomb.Tile, combo.Blasted.back().TileIndex);
}

TEST_F(BoardCommandsGeneratorTest, SuperStoneSetsOffWhatItTurns) {
  Put(SuperStone, {9});
  Put(Bomb, {10});
  // 48 and 54 are yellow already, so six new stones join the board's 12, which makes 18.
  Put(Yellow, {48, 50, 52, 54, 56, 58, 60, 62});
  _board.SetObstacle(62, EObstacleType::Ivy);
  const PlayData& play = Swipe(9, 10);
  const auto yellow_stones = std::ssize(CommandAt<TriggerComboCommand>(play.Moves, 1).Blasted);
  const std::vector<std::string> log = Describe(play.Moves);
  const auto bombs = std::ranges::count_if(
      log, [](const std::string& command) { return command.starts_with("Bomb"); });
  EXPECT_GT(yellow_stones, 8);
  // The stone under the ivy is in the combo's list but doesn't go off as a bomb.
  EXPECT_EQ(bombs, yellow_stones - 1);
}

TEST_F(BoardCommandsGeneratorTest, BoostersEarnPointsAlone) {
  const PlayData& play = _generator.GetPlayData(EBoosterType::Hammer, 9);
  EXPECT_EQ(Describe(play.Moves)[0], "Hammer 9: 9 8 10 1 17");
  EXPECT_EQ(play.UsedBoosterType, EBoosterType::Hammer);
  // Five stones at 10 points each; stones that match while falling may add more.
  EXPECT_GE(play.Score, 50);
  EXPECT_THAT(play.BoosterFillCounts, FieldsAre(0, 0, 0));
  EXPECT_FALSE(play.HasExtraMove);
  // The hammer's duration in `AllBoosters`.
  EXPECT_EQ(play.TotalTime, 2200);
  // A booster without a pattern blasts nothing.
  EXPECT_THAT(_generator.GetPlayData(EBoosterType::Glove, 0).Moves, ElementsAre(9, 17, 0, 255));
}

TEST_F(BoardCommandsGeneratorTest, PropellerLeavesAloneWhatTheBoosterHitAlready) {
  Put(Propeller, {11});
  Put(SuperStone, {8});
  Put(Bomb, {40});
  const PlayData& play = _generator.GetPlayData(EBoosterType::LineBomb, 9);
  // The line bomb hits all of row 1, with the propeller and the super stone on 8. That leaves the
  // bomb on 40 as the destination.
  EXPECT_EQ(Describe(play.Moves)[1], "Propeller 11: 10 12 3 19 40");
}

TEST_F(BoardCommandsGeneratorTest, AttackBoosterReplacesWhatLiesOnItsTiles) {
  _board.SetObstacle(8, EObstacleType::Ivy);
  const PlayData& play = _generator.GetPlayData(EBoosterType::Ice, 0);
  // The log shows the obstacle that the booster has replaced.
  EXPECT_THAT(Describe(play.Moves), ElementsAre("Ice 0: 0 1 8(Ivy) 9"));
  EXPECT_EQ(play.BoardLastState[8], 20010011);
  EXPECT_EQ(play.Score, 0);
}

TEST_F(BoardCommandsGeneratorTest, ObstaclesGoAllAtOnce) {
  // Nothing is blocked, empty or matching yet, so the removal itself is all that gets logged.
  EXPECT_THAT(_generator.GetPlayDataToRemoveObstacles().Moves, ElementsAre(11, 255));
  // Ice held a stone up, which falls now.
  Put(None, {0});
  _board.SetObstacle(8, EObstacleType::Ice);
  const PlayData& play = _generator.GetPlayDataToRemoveObstacles();
  EXPECT_EQ(Describe(play.Moves)[1], "8 > 0");
}

TEST_F(BoardCommandsGeneratorTest, MatchesThatWereWaitingAreRefilledToo) {
  Put(Blue, {8, 9, 10});
  const PlayData& play = _generator.GetPlayDataToRemoveObstacles();
  EXPECT_EQ(Describe(play.Moves)[1], "match 10 9 8");
  EXPECT_THAT(play.BoardLastState, Not(Contains(99900031)));
}

TEST_F(BoardCommandsGeneratorTest, RefillsEndEvenIfAllNewStonesMatch) {
  std::vector<Tile> tiles = _board.Tiles();
  // From now on only red stones come in. Those on 58 to 60 match at once, and so do their
  // successors: the cascade would never run dry by itself.
  for (Tile& tile : tiles) tile.SpawnerPreset = {.RedWeight = 1};
  _board.SetTiles(tiles);
  EXPECT_THAT(Swipe(27, 35).BoardLastState, Not(Contains(99900031)));
}

TEST_F(BoardCommandsGeneratorTest, NeedsNoMemoryOnceItIsWarm) {
  Put(SuperStone, {9});
  Put(Bomb, {10, 40});
  const auto play_all = [&] {
    Swipe(27, 35);
    Swipe(9, 10);
    _generator.GetPlayData(40);
    _generator.GetPlayData(EBoosterType::Hammer, 20);
  };
  play_all();
  // Read after the first round, which may still allocate. The second repeats the same actions on
  // the same board and has to manage with the memory already there.
  const std::size_t allocations = Testing::Allocations();
  play_all();
  EXPECT_EQ(Testing::Allocations(), allocations);
}

TEST_F(BoardCommandsGeneratorTest, LockedBoardIsShuffled) {
  _board.SetTiles(LockedBoard().Tiles());
  _board.SetItemAtIndex(3, Bomb);
  // Under ice the bomb can't be used, so it doesn't save the board from the shuffle, and it keeps
  // its tile.
  _board.SetObstacle(3, EObstacleType::Ice);
  const PlayData& play = Swipe(0, 1);
  EXPECT_THAT(Describe(play.Moves), ElementsAre("0 >< 1", "shuffle"));
  std::vector<int> shuffled;
  for (const Tile& tile : CommandAt<ShuffleCommand>(play.Moves, 1).Tiles) {
    shuffled.push_back(TileSerializeUtils::Serialize(tile));
  }
  EXPECT_EQ(shuffled, play.BoardLastState);
  EXPECT_EQ(play.BoardLastState[3], 70010011);
}

TEST_F(BoardCommandsGeneratorTest, BoardThatNoShuffleUnlocksStaysAsItIs) {
  _board.SetTiles(LockedBoard().Tiles());
  // Only 0 and 1 stay free, and exchanging their two stones can't line up three.
  for (int tile = 2; tile < 64; ++tile) _board.SetObstacle(tile, EObstacleType::Ice);
  const PlayData& play = Swipe(0, 1);
  EXPECT_THAT(play.Moves, ElementsAre(6, 0, 1, 255));
  const std::vector<int> last_state = play.BoardLastState;
  EXPECT_EQ(last_state, _generator.GetBoardLastState());
}

}  // namespace
}  // namespace Glintara::Core::Match3
