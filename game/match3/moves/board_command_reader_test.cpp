/*
 * Pins the format of a command log from both sides: which numbers become which command, and which
 * logs are refused with which reason. Both tests run tables of raw logs. The good ones are
 * compared as text through `Describe`, with single commands fetched by `CommandAt` where the text
 * leaves details out. The bad ones go straight to `ReadBoardCommands`, whose error must contain
 * the expected reason.
 */
#include "game/match3/moves/board_command_reader.h"

#include <climits>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/match3/moves/booster_type.h"
#include "game/match3/moves/moves_fixture.h"

namespace Glintara::Core::Match3 {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

TEST(ReadBoardCommands, EveryKind) {
  const struct {
    std::vector<int> Log;
    const char* Command;
  } cases[] = {
      {{1, 58, 4, 255}, "58 Yellow"},
      {{2, 8, 0, 255}, "8 > 0"},
      {{3, 5, 4, 3, 255}, "match 5 4 3"},
      {{4, 6, 9, 44, 45, 46, 44, 43, 255}, "merge 45 46 44 43: 44 VerticalRocket"},
      {{5, 9, 10, 255}, "9 <> 10"},
      {{6, 0, 1, 255}, "0 >< 1"},
      {{7, 9, 7, 8, 1, 0, 10, 3, 1, 255}, "Bomb 9: 8 10(Ice)"},
      {{8, 9, 10, 11, 2, 0, 255}, "combo 9 10: 11"},
      {{9, 15, 0, 0, 6, 0, 1, 4, 0, 8, 2, 0, 255}, "Hammer 0: 0 1 8"},
      {{11, 255}, "remove obstacles"},
      {{12, 255}, "mine"},
  };
  for (const auto& [log, command] : cases) EXPECT_THAT(Describe(log), ElementsAre(command));
  EXPECT_THAT(Describe({5, 9, 10, 255, 3, 5, 4, 3, 255}), ElementsAre("9 <> 10", "match 5 4 3"));
  EXPECT_THAT(Describe({}), IsEmpty());

  // A plain match is logged without its pattern, so the reader derives it from the tiles: 5 4 3
  // lie side by side, while 16 8 0 are a row of eight apart.
  EXPECT_EQ(CommandAt<MatchResult>({3, 5, 4, 3, 255}, 0).PatternType,
            EMatchPatternType::Horizontal3Match);
  EXPECT_EQ(CommandAt<MatchResult>({3, 16, 8, 0, 255}, 0).PatternType,
            EMatchPatternType::Vertical3Match);

  // A shuffle has its type, one number for each of the 64 tiles and the separator, so 66 in all.
  // Tile 63 is the last one, which shows that the whole board was read.
  std::vector<int> shuffle(66, 20010011);
  shuffle.front() = 10;
  shuffle.back() = 255;
  const Tile tile = CommandAt<ShuffleCommand>(shuffle, 0).Tiles[63];
  EXPECT_EQ(tile.ItemType, EItemType::Green);
  EXPECT_EQ(tile.ObstacleType, EObstacleType::Ice);
}

// Position 3 of a log with three numbers is one past its end: the second record stops right after
// its type.
TEST(ReadBoardCommands, RefusesWhatIsNoLog) {
  const struct {
    std::vector<int> Log;
    const char* Reason;
  } cases[] = {
      {{0, 255}, "No command, at position 1"},
      {{13, 255}, "can't be there, at position 0"},
      {{INT_MIN}, "can't be there"},
      {{255}, "can't be there"},
      {{11, 255, 1}, "can't be there, at position 3"},
      {{2, 8, 0}, "More numbers"},
      {{2, 8, 0, 1, 255}, "More numbers"},
      {{2, 8, 255}, "can't be there"},
      {{2, 8, 64, 255}, "can't be there, at position 2"},
      {{2, -1, 0, 255}, "can't be there"},
      {{1, 8, 0, 255}, "No item"},
      {{1, 8, 12, 255}, "can't be there"},
      {{4, 1, 8, 0, 0, 1, 2, 3, 255}, "No shape that merges"},
      {{4, 6, 1, 0, 0, 1, 2, 3, 255}, "No power-up"},
      {{4, 6, 8, 0, 0, 1, 2, 255}, "can't be there"},
      {{4, 8, 11, 0, 0, 1, 2, 3, 4, 5, 6, 255}, "More numbers"},
      {{7, 9, 1, 255}, "No power-up"},
      {{7, 9, 7, 8, 1, 255}, "More numbers"},
      {{7, 9, 7, 8, 1, 4, 255}, "can't be there"},
      {{9, static_cast<int>(AllBoosters.size()), 0, 255}, "can't be there"},
      {{9, 9, 0, 0, 1, 0, 1, 1, 0, 255}, "wrong size"},  // one mine is missing
      {{10, 1, 2, 255}, "No such tile content"},
      {{10, 1, 2}, "No such tile content"},
  };
  // Stops at the first log that is accepted, since there is no error to look at then. The printed
  // log tells which row failed.
  for (const auto& [log, reason] : cases) {
    const auto commands = ReadBoardCommands(log);
    ASSERT_FALSE(commands.IsSuccessful()) << testing::PrintToString(log);
    EXPECT_THAT(commands.ErrorValue(), HasSubstr(reason)) << testing::PrintToString(log);
  }
}

}  // namespace
}  // namespace Glintara::Core::Match3
