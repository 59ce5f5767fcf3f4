#include "game/match3/moves/board_commands_generator.h"

#include <chrono>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <utility>

#include "engine/runtime/clock.h"
#include "engine/runtime/random.h"
#include "game/match3/moves/testing.h"
#include "game/match3/tiles/board_drawing.h"
#include "testing/allocations.h"

namespace Glintara::Core::Match3 {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;
using enum EItemType;

/// Settled, with moves left, and every color next to every other.
Board TutorialBoard() {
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

class BoardCommandsGeneratorTest : public testing::Test {
 protected:
  void Put(EItemType item, std::initializer_list<int> tiles) {
    for (const int tile : tiles) _board.SetItemAtIndex(tile, item);
  }

  const PlayData& Swipe(int start, int end) { return _generator.GetPlayData(SwipeTo(start, end)); }

  Board _board = TutorialBoard();
  MoveSettings _settings{.ColorWeights = AllColorsAlike,
                         .ScoreMultiplier = 10,
                         .MeterSizes = {.Red = 3, .Blue = 3, .Yellow = 4}};
  Engine::SteppedClock _clock{Engine::UtcTime(std::chrono::milliseconds(1'700'000'000'000))};
  Engine::Random _random{1};
  BoardCommandsGenerator _generator{_board, _settings, _clock, _random};
};

TEST_F(BoardCommandsGeneratorTest, SwipeIsPlayedOutDownToTheLastStone) {
  const PlayData& play = Swipe(27, 35);
  EXPECT_THAT(SplitLog(play.Moves),
              ElementsAre(LogRecord{5, 27, 35}, LogRecord{3, 28, 27, 26}, LogRecord{2, 34, 26},
                          LogRecord{2, 35, 27}, LogRecord{2, 36, 28}, LogRecord{2, 42, 34},
                          LogRecord{2, 43, 35}, LogRecord{2, 44, 36}, LogRecord{2, 50, 42},
                          LogRecord{2, 51, 43}, LogRecord{2, 52, 44}, LogRecord{2, 58, 50},
                          LogRecord{2, 59, 51}, LogRecord{2, 60, 52}, LogRecord{1, 58, 2},
                          LogRecord{1, 59, 6}, LogRecord{1, 60, 6}));
  EXPECT_TRUE(play.IsValid);
  EXPECT_EQ(play.Score, 30);
  EXPECT_THAT(play.BoosterFillCounts, ElementsAre(0, 3, 0));
  EXPECT_FALSE(play.HasExtraMove);
  EXPECT_EQ(play.BoardLastState[58], 20000011);
  EXPECT_EQ(_board.Tiles(), TutorialBoard().Tiles());
}

TEST_F(BoardCommandsGeneratorTest, RocketFliesTheWayOfTheSwipeAndEarnsAMove) {
  Put(Red, {0, 1, 3, 10});
  Put(Yellow, {2});
  Put(Pink, {9});
  Put(Green, {11});
  const PlayData& play = Swipe(10, 2);
  // A line along the row, yet the rocket is a vertical one, and appears where the finger ended.
  EXPECT_THAT(SplitLog(play.Moves)[1], ElementsAre(4, 6, 9, 2, 2, 3, 1, 0));
  EXPECT_TRUE(play.HasExtraMove);

  _board.SetTiles(TutorialBoard().Tiles());
  Put(Red, {2, 10, 26, 17});
  Put(Green, {9});
  EXPECT_THAT(SplitLog(Swipe(17, 18).Moves)[1], ElementsAre(4, 3, 8, 18, 10, 18, 26, 2));
}

TEST_F(BoardCommandsGeneratorTest, CascadesMergeAndEarnAMoveToo) {
  // Three yellow stones leave column 2, and the red one above them completes a line of four.
  Put(Red, {0, 1, 3, 26});
  Put(Yellow, {2, 10, 17});
  Put(Green, {8, 9, 11, 16, 18, 19, 25, 34});
  const PlayData& play = Swipe(17, 18);
  EXPECT_THAT(SplitLog(play.Moves), Contains(LogRecord{4, 6, 8, 2, 2, 3, 1, 0}));
  EXPECT_TRUE(play.HasExtraMove);
}

TEST_F(BoardCommandsGeneratorTest, ActionsThatDoNothingLeaveAnEmptyLog) {
  Put(Bomb, {9, 10});
  Put(None, {20});
  _board.SetObstacle(9, EObstacleType::Ice);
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
  const std::vector<int> first_record = SplitLog(play.Moves)[0];
  EXPECT_THAT((std::vector(first_record.end() - 3, first_record.end())), ElementsAre(40, 11, 0));
  play.HasTap = true;

  // The first flight was never played back: the propeller flies to the super stone again.
  EXPECT_EQ(SplitLog(_generator.GetPlayData(9).Moves)[0], first_record);
  EXPECT_FALSE(play.HasTap);
}

TEST_F(BoardCommandsGeneratorTest, SwipeWithoutAMatchIsTakenBack) {
  const PlayData& play = Swipe(0, 1);
  EXPECT_THAT(SplitLog(play.Moves), ElementsAre(LogRecord{6, 0, 1}));
  EXPECT_FALSE(play.IsValid);
  EXPECT_EQ(play.BoardLastState[0], 60000011);
}

TEST_F(BoardCommandsGeneratorTest, SwipedPowerUpGoesOffWhereItArrivesAndBeforeTheMatch) {
  // The blue stones of tiles 26 to 28 match, as the rocket makes room for the middle one.
  Put(VerticalRocket, {27});
  const std::vector<LogRecord> log = SplitLog(Swipe(27, 35).Moves);
  EXPECT_THAT(log[0], ElementsAre(5, 27, 35));
  EXPECT_THAT((std::vector(log[1].begin(), log[1].begin() + 3)), ElementsAre(7, 35, 9));
  EXPECT_THAT(log[2], ElementsAre(3, 28, 27, 26));
}

TEST_F(BoardCommandsGeneratorTest, SwipedSuperStoneTakesTheColorThatItMeets) {
  Put(SuperStone, {9});
  Put(Orange, {10});
  for (const PlayData& play : {Swipe(9, 10), Swipe(10, 9)}) {
    const LogRecord record = SplitLog(play.Moves)[1];
    EXPECT_EQ(record[0], 7);
    EXPECT_GT(record.size(), 6u);
    for (std::size_t hit = 3; hit < record.size(); hit += 3) EXPECT_EQ(record[hit + 1], 6);
  }
}

TEST_F(BoardCommandsGeneratorTest, PowerUpsSetOffEachOther) {
  Put(Bomb, {9, 18, 27});
  _board.SetObstacle(27, EObstacleType::Ice);
  const PlayData& play = _generator.GetPlayData(9);
  const std::vector<LogRecord> log = SplitLog(play.Moves);
  EXPECT_THAT((std::vector(log[0].begin(), log[0].begin() + 3)), ElementsAre(7, 9, 7));
  EXPECT_THAT((std::vector(log[1].begin(), log[1].begin() + 3)), ElementsAre(7, 18, 7));
  // The third one lost only its ice.
  EXPECT_EQ(log[2][0], 2);
  EXPECT_THAT(play.BoardLastState, Contains(70000011));
  // 11 stones lay around the two, some of them around both: each counts once.
  EXPECT_EQ(play.Score, 110);
}

TEST_F(BoardCommandsGeneratorTest, MineForfeitsWhatTheMoveEarned) {
  _board.SetObstacle(26, EObstacleType::Mine);
  const PlayData& play = Swipe(27, 35);
  EXPECT_THAT(SplitLog(play.Moves), SizeIs(18));
  EXPECT_THAT(SplitLog(play.Moves)[1], ElementsAre(12));
  EXPECT_TRUE(PlayData::HitsMineObstacle(play.Moves));
  EXPECT_EQ(play.Score, 0);
  EXPECT_THAT(play.BoosterFillCounts, ElementsAre(0, 0, 0));
  EXPECT_TRUE(play.IsValid);
}

TEST_F(BoardCommandsGeneratorTest, IceSavesAMatchedStone) {
  _board.SetObstacle(26, EObstacleType::Ice);
  const PlayData& play = Swipe(27, 35);
  EXPECT_EQ(play.BoardLastState[26], 30000011);
  EXPECT_EQ(play.Score, 20);
  EXPECT_THAT(play.BoosterFillCounts, ElementsAre(0, 2, 0));
}

TEST_F(BoardCommandsGeneratorTest, PropellerDropsItsPartnerFirst) {
  Put(Propeller, {9});
  Put(Bomb, {10, 1});
  const std::vector<LogRecord> log = SplitLog(Swipe(9, 10).Moves);
  EXPECT_THAT(log[0], ElementsAre(5, 9, 10));
  ASSERT_EQ(log[1][0], 8);
  const int target = log[1][log[1].size() - 3];
  EXPECT_THAT((std::vector(log[2].begin(), log[2].begin() + 3)), ElementsAre(7, target, 7));
}

TEST_F(BoardCommandsGeneratorTest, SuperStoneSetsOffWhatItTurns) {
  Put(SuperStone, {9});
  Put(Bomb, {10});
  Put(Yellow, {48, 50, 52, 54, 56, 58, 60, 62});
  _board.SetObstacle(62, EObstacleType::Ivy);
  const std::vector<LogRecord> log = SplitLog(Swipe(9, 10).Moves);
  const auto bombs = std::count_if(log.begin(), log.end(), [](const LogRecord& record) {
    return record[0] == 7 && record[2] == 7;
  });
  const auto yellow_stones = (std::ssize(log[1]) - 3) / 3;
  EXPECT_GT(yellow_stones, 8);
  EXPECT_EQ(bombs, yellow_stones - 1);
}

TEST_F(BoardCommandsGeneratorTest, BoostersEarnPointsAlone) {
  const PlayData& play = _generator.GetPlayData(EBoosterType::Hammer, 9);
  EXPECT_THAT(SplitLog(play.Moves)[0],
              ElementsAre(9, 15, 9, 9, 1, 0, 8, 2, 0, 10, 3, 0, 1, 4, 0, 17, 5, 0));
  EXPECT_EQ(play.UsedBoosterType, EBoosterType::Hammer);
  EXPECT_GE(play.Score, 50);
  EXPECT_THAT(play.BoosterFillCounts, ElementsAre(0, 0, 0));
  EXPECT_FALSE(play.HasExtraMove);
  EXPECT_EQ(play.TotalTime, 2200);
  // One without a pattern blasts nothing.
  EXPECT_THAT(_generator.GetPlayData(EBoosterType::Glove, 0).Moves, ElementsAre(9, 17, 0, 255));
}

TEST_F(BoardCommandsGeneratorTest, PropellerLeavesAloneWhatTheBoosterHitAlready) {
  Put(Propeller, {11});
  Put(SuperStone, {8});
  Put(Bomb, {40});
  const LogRecord record = SplitLog(_generator.GetPlayData(EBoosterType::LineBomb, 9).Moves)[1];
  EXPECT_THAT((std::vector(record.begin(), record.begin() + 3)), ElementsAre(7, 11, 10));
  EXPECT_THAT((std::vector(record.end() - 3, record.end())), ElementsAre(40, 7, 0));
}

TEST_F(BoardCommandsGeneratorTest, AttackBoosterReplacesWhatLiesOnItsTiles) {
  _board.SetObstacle(8, EObstacleType::Ivy);
  const PlayData& play = _generator.GetPlayData(EBoosterType::Ice, 0);
  // The log still shows what was there.
  EXPECT_THAT(SplitLog(play.Moves),
              ElementsAre(LogRecord{9, 2, 0, 0, 6, 0, 1, 4, 0, 8, 2, 2, 9, 1, 0}));
  EXPECT_EQ(play.BoardLastState[8], 20010011);
  EXPECT_EQ(play.Score, 0);
}

TEST_F(BoardCommandsGeneratorTest, ObstaclesGoAllAtOnce) {
  EXPECT_THAT(_generator.GetPlayDataToRemoveObstacles().Moves, ElementsAre(11, 255));
  // A stone that ice held up falls now.
  Put(None, {0});
  _board.SetObstacle(8, EObstacleType::Ice);
  const PlayData& play = _generator.GetPlayDataToRemoveObstacles();
  EXPECT_THAT(SplitLog(play.Moves)[1], ElementsAre(2, 8, 0));
}

TEST_F(BoardCommandsGeneratorTest, MatchesThatWereWaitingAreRefilledToo) {
  Put(Blue, {8, 9, 10});
  const PlayData& play = _generator.GetPlayDataToRemoveObstacles();
  EXPECT_THAT(SplitLog(play.Moves)[1], ElementsAre(3, 10, 9, 8));
  EXPECT_THAT(play.BoardLastState, Not(Contains(99900031)));
}

TEST_F(BoardCommandsGeneratorTest, RefillsEndEvenIfAllNewStonesMatch) {
  std::vector<Tile> tiles = _board.Tiles();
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
  const std::size_t allocations = Testing::Allocations();
  play_all();
  EXPECT_EQ(Testing::Allocations(), allocations);
}

TEST_F(BoardCommandsGeneratorTest, LockedBoardIsShuffled) {
  _board.SetTiles(LockedBoard().Tiles());
  _board.SetItemAtIndex(3, Bomb);
  _board.SetObstacle(3, EObstacleType::Ice);
  const PlayData& play = Swipe(0, 1);
  const std::vector<LogRecord> log = SplitLog(play.Moves);
  ASSERT_THAT(log, SizeIs(2));
  EXPECT_EQ(log[1][0], 10);
  EXPECT_TRUE(std::equal(log[1].begin() + 1, log[1].end(), play.BoardLastState.begin(),
                         play.BoardLastState.end()));
  EXPECT_EQ(play.BoardLastState[3], 70010011);
}

TEST_F(BoardCommandsGeneratorTest, BoardThatNoShuffleUnlocksStaysAsItIs) {
  _board.SetTiles(LockedBoard().Tiles());
  for (int tile = 2; tile < 64; ++tile) _board.SetObstacle(tile, EObstacleType::Ice);
  const PlayData& play = Swipe(0, 1);
  EXPECT_THAT(play.Moves, ElementsAre(6, 0, 1, 255));
  const std::vector<int> last_state = play.BoardLastState;
  EXPECT_EQ(last_state, _generator.GetBoardLastState());
}

}  // namespace
}  // namespace Glintara::Core::Match3
