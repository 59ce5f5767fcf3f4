/*
 * Tests the replay of command logs by agreement and by refusal. Random plays from the generator,
 * and a recorded duel, are read into commands and run on the board as it stood before them; the
 * board that comes out is the start of the next play, so one wrong result also upsets those that
 * follow. Hand-made logs then check the refusals, on boards whose few possible moves are known.
 * Most of these logs are flat lists of numbers that go through ReadBoardCommands first, so a log
 * must be readable before Replay can judge it.
 */
#include "game/match3/moves/replay.h"

#include <chrono>
#include <fstream>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <iterator>
#include <set>
#include <sstream>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "engine/runtime/clock.h"
#include "engine/runtime/random.h"
#include "game/match3/moves/board_command_reader.h"
#include "game/match3/moves/board_commands_generator.h"
#include "game/match3/moves/booster_type.h"
#include "game/match3/moves/random_plays_fixture.h"
#include "game/match3/tiles/board.h"
#include "game/match3/tiles/board_drawing.h"
#include "game/match3/tiles/board_shuffler.h"
#include "game/match3/tiles/move_finder.h"
#include "game/match3/tiles/tile_serialize_utils.h"

namespace Glintara::Core::Match3 {
namespace {

// The base for the random plays. The colour weights are left out here, because each rolled board
// brings its own.
constexpr MoveSettings Settings = {.ScoreMultiplier = 10,
                                   .MeterSizes = {.Attack = 3, .Score = 3, .Defence = 4}};

// Compares the replay with what the generator announced. The board, validity, booster and mine are
// compared for every play; the extra move, points and meter fills come after the early return, so
// they are skipped when the play removes obstacles.
void ExpectSamePlay(const PlayData& play, const ReplayedPlay& replayed) {
  std::vector<int> board;
  replayed.Board.AppendSerialized(board);
  EXPECT_EQ(board, play.BoardLastState);
  EXPECT_EQ(replayed.IsValid, play.IsValid);
  // A play without moves must replay as one without a booster, whatever its UsedBoosterType holds.
  EXPECT_EQ(replayed.UsedBooster, play.HasAnyMoves() ? play.UsedBoosterType : EBoosterType::None);
  EXPECT_EQ(replayed.HitsMine, PlayData::HitsMineObstacle(play.Moves));
  if (replayed.RemovesObstacles)
    return;  // the mover's client counts points for matches after a fall, the server doesn't
  EXPECT_EQ(replayed.HasExtraMove, play.HasExtraMove);
  EXPECT_EQ(replayed.Score, play.Score);
  EXPECT_EQ(replayed.BoosterFillCounts.Attack, play.BoosterFillCounts.Attack);
  EXPECT_EQ(replayed.BoosterFillCounts.Score, play.BoosterFillCounts.Score);
  EXPECT_EQ(replayed.BoosterFillCounts.Defence, play.BoosterFillCounts.Defence);
}

/// Whether there is a valid move, or no shuffle could bring one.
bool IsPlayable(BoardState board, MoveFinder& move_finder, const SpawnerPreset& color_weights,
                std::uint32_t seed) {
  // The board is a parameter by value, so nothing done to it here reaches the caller's board. The
  // shuffler is only asked when no valid move exists, and its failure counts as playable: there
  // was nothing better to reach.
  return move_finder.HasValidMove(board) ||
         !BoardShuffler(color_weights).Run(board, move_finder, seed);
}

TEST(Replay, EveryLogLeadsToWhatTheMoverAnnounced) {
  MoveFinder move_finder(MatchGrid);
  Replay replay(Settings.ScoreMultiplier, Settings.MeterSizes);
  std::set<std::size_t> kinds;
  for (int seed = 0; seed < 5000; ++seed) {
    // The dice, the clock and the random numbers all start from the seed, so the seed and action
    // in a failure message are enough to repeat it.
    Dice dice(seed);
    Board board = RollBoard(dice);
    MoveSettings settings = Settings;
    // Takes the weights of the first tile for the whole board. The generator and the later
    // IsPlayable check must use the same ones.
    settings.ColorWeights = board.Tiles()[0].SpawnerPreset;
    Engine::SteppedClock clock{Engine::UtcTime(std::chrono::seconds(seed))};
    Engine::Random random(seed);
    BoardCommandsGenerator generator(board, settings, clock, random);
    for (int action = 0; action < 4; ++action) {
      const PlayData& play = RollAction(dice, generator);
      const auto commands = ReadBoardCommands(play.Moves);
      ASSERT_TRUE(commands.IsSuccessful()) << commands.ErrorValue() << "\n" << play.ToString();
      // Runs on the board as it was before this action; it is only moved on further down, once the
      // results have been compared.
      const auto replayed = replay.Run(board, commands.SuccessValue());
      ASSERT_TRUE(replayed.IsSuccessful())
          << replayed.ErrorValue() << "\nboard " << board.ToString() << "\n"
          << play.ToString();
      ExpectSamePlay(play, replayed.SuccessValue());
      // The EXPECT checks in ExpectSamePlay don't stop the test. FAIL adds the seed and both
      // boards to the output and leaves the test, so one mistake isn't repeated through the
      // remaining seeds.
      if (HasFailure()) {
        FAIL() << "seed " << seed << ", action " << action << "\nboard " << board.ToString() << "\n"
               << play.ToString();
      }
      replayed.SuccessValue().Board.CopyTo(board);
      if (play.HasAnyMoves()) {
        EXPECT_TRUE(IsPlayable(board, move_finder, settings.ColorWeights, seed));
      }
      // Collects the variant index of each command. As a set keeps no duplicates, its size reaches
      // the number of alternatives only when each has appeared at least once.
      for (const BoardCommand& command : commands.SuccessValue()) kinds.insert(command.index());
    }
  }
  EXPECT_EQ(kinds.size(), std::variant_size_v<BoardCommand>);  // every kind came up
}

/// A play of a recorded duel. The file has one a line: the player, the points, the extra move, the
/// player's red, blue and yellow meter afterwards, and the log.
struct RecordedPlay {
  int Player = 0;
  int Score = 0;
  bool HasExtraMove = false;
  MeterCounts Meters;
  std::vector<int> Log;
};

// Reads six numbers for the fields of a play and takes the rest of the line as its log, whatever
// its length. If the file can't be opened, the list is empty and CountsAWholeDuel fails on its
// totals.
std::vector<RecordedPlay> ReadDuel() {
  std::vector<RecordedPlay> plays;
  std::ifstream file("game/match3/moves/recorded_duel.txt");
  for (std::string line; std::getline(file, line);) {
    std::istringstream numbers(line);
    RecordedPlay& play = plays.emplace_back();
    numbers >> play.Player >> play.Score >> play.HasExtraMove >> play.Meters.Attack >>
        play.Meters.Score >> play.Meters.Defence;
    // The empty braces are the end-of-stream iterator, so this reads on to the end of the line.
    play.Log.assign(std::istream_iterator<int>(numbers), {});
  }
  return plays;
}

TEST(Replay, CountsAWholeDuel) {
  Board board = DrawBoard({
      "RPPBPOYO",
      "GPGOPYPB",
      "BOPRYRPY",
      "PPRBOROR",
      "OPRBPGGP",
      "BGYRPPGY",
      "ROOYGBPG",
      "BORBORBR",
  });
  constexpr MeterCounts Sizes[] = {{3, 3, 4}, {4, 4, 4}};
  // Each player has a replay of their own because the meter sizes differ. Player is the index into
  // all these arrays, so the recording may only use 0 and 1.
  Replay replays[] = {{10, Sizes[0]}, {10, Sizes[1]}};
  MeterCounts meters[2];
  int total_scores[2] = {};
  int number = 0;
  for (const RecordedPlay& play : ReadDuel()) {
    SCOPED_TRACE(++number);
    const auto commands = ReadBoardCommands(play.Log);
    ASSERT_TRUE(commands.IsSuccessful()) << commands.ErrorValue();
    const auto replayed = replays[play.Player].Run(board, commands.SuccessValue());
    ASSERT_TRUE(replayed.IsSuccessful()) << replayed.ErrorValue();
    const ReplayedPlay& result = replayed.SuccessValue();
    EXPECT_EQ(result.Score, play.Score);
    EXPECT_EQ(result.HasExtraMove, play.HasExtraMove);
    total_scores[play.Player] += result.Score;

    // Adds the fills of this play to one meter and stops at its size: with a size of 3, a meter at
    // 2 that gets 2 more ends at 3. The pointer to member picks the same colour in the sizes, the
    // fills and the recorded values.
    const auto collect = [&](int MeterCounts::* color) {
      const int full = Sizes[play.Player].*color;
      meters[play.Player].*color =
          std::min(meters[play.Player].*color + result.BoosterFillCounts.*color, full);
      EXPECT_EQ(meters[play.Player].*color, play.Meters.*color);
    };
    // A used booster empties its meter before the fills of the same play are added. A full meter
    // of 3 with one new red stone thus ends at 1; in the other order it would be capped at 3 and
    // then emptied to 0.
    if (BoosterUtils::IsAttackBooster(result.UsedBooster)) meters[play.Player].Attack = 0;
    if (BoosterUtils::IsScoreBooster(result.UsedBooster)) meters[play.Player].Score = 0;
    collect(&MeterCounts::Attack);
    collect(&MeterCounts::Score);
    collect(&MeterCounts::Defence);

    // Has to come before the shield is checked, or this copy would bring back the obstacles that
    // the shield removes.
    result.Board.CopyTo(board);
    const int rival = 1 - play.Player;
    if (BoosterUtils::IsAttackBooster(result.UsedBooster) &&
        meters[rival].Defence == Sizes[rival].Defence) {
      meters[rival].Defence = 0;  // the rival's shield has turned the attack away
      board.RemoveAllObstacles();
    }
  }
  EXPECT_THAT(total_scores, testing::ElementsAre(610, 710));
  EXPECT_EQ(
      board.ToString(),
      "30000011,30000011,10020011,40000011,60000011,10020011,30000011,10020011,10020011,50000011,"
      "40000011,10020011,20000011,30000011,60000011,60000011,30000011,50000011,50000011,30000011,"
      "90000011,50000011,20000011,40000011,60000011,10020011,60000011,20000011,50000011,40000011,"
      "10020011,50000011,30000011,20000011,30000011,10020011,30000011,80000011,60000011,40000011,"
      "10020011,40000011,50000011,50000011,90000011,30000011,10020011,30000011,50000011,60000011,"
      "30000011,30000011,40000011,60000011,50000011,60000011,30000011,10020011,10020011,60000011,"
      "30000011,60000011,50000011,30000011");
}

/// No swap brings three equal stones together.
Board LockedBoard() {
  // Five colours repeat along each row and, in another order, along each column, so equal stones
  // in one line are five tiles apart.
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

TEST(Replay, AShuffleMovesOnlyFreeStones) {
  constexpr int Frozen = 3;
  Board board = LockedBoard();
  board.SetItemAtIndex(Frozen, EItemType::Bomb);
  board.SetObstacle(Frozen, EObstacleType::Ice);
  // Builds a log whose shuffle leaves the board as it is except for one tile, and tells whether
  // the replay accepts it.
  const auto shuffle = [&](int tile, EItemType item, EObstacleType obstacle) {
    // The record before the shuffle is needed, since a shuffle on its own is refused as coming out
    // of nowhere. These five numbers precede the board, so the entry of tile 3 is at log[8].
    std::vector<int> log{6, 0, 1, 255, 10};
    BoardState(board).AppendSerialized(log);
    log[5 + static_cast<std::size_t>(tile)] = TileSerializeUtils::Serialize(item, obstacle);
    log.push_back(255);
    return Replay(10, {}).Run(board, ReadBoardCommands(log).SuccessOrThrow()).IsSuccessful();
  };
  // Only the unchanged frozen bomb passes. The others lose the ice, turn the bomb into a stone,
  // and turn a free stone into a bomb.
  EXPECT_TRUE(shuffle(Frozen, EItemType::Bomb, EObstacleType::Ice));
  EXPECT_FALSE(shuffle(Frozen, EItemType::Bomb, EObstacleType::None));
  EXPECT_FALSE(shuffle(Frozen, EItemType::Red, EObstacleType::Ice));
  EXPECT_FALSE(shuffle(0, EItemType::Bomb, EObstacleType::None));
}

TEST(Replay, NobodyShufflesAMatchTogether) {
  const Board board = LockedBoard();
  std::vector<int> log{11, 255, 10};
  BoardState(board).AppendSerialized(log);
  // Three numbers precede the board here, so this puts red stones on tiles 0, 1 and 2, side by
  // side in one row. The record added below then claims them as a match.
  for (const std::size_t tile : {0, 1, 2}) {
    log[3 + tile] = TileSerializeUtils::Serialize(EItemType::Red, EObstacleType::None);
  }
  log.insert(log.end(), {255, 3, 2, 1, 0, 255});
  EXPECT_EQ(Replay(10, {}).Run(board, ReadBoardCommands(log).SuccessOrThrow()).ErrorValue(),
            "A match out of nowhere");
}

TEST(Replay, ASuperStoneTurnsStonesIntoItsPartner) {
  Board board = LockedBoard();
  board.SetItemAtIndex(27, EItemType::SuperStone);
  board.SetItemAtIndex(28, EItemType::Bomb);
  Engine::SteppedClock clock{Engine::UtcTime(std::chrono::seconds(1))};
  Engine::Random random(1);
  BoardCommandsGenerator generator(board, {.ColorWeights = AllColorsAlike}, clock, random);
  // Lets the generator write a valid log first, so that the change below is the only thing wrong
  // with it.
  auto log = ReadBoardCommands(generator.GetPlayData(SwipeData{27, 28}).Moves).SuccessOrThrow();
  EXPECT_TRUE(Replay(10, {}).Run(board, log).IsSuccessful());
  // Both at and std::get throw when the log has another shape, so the test can't pass by changing
  // the wrong command.
  std::get<TriggerComboCommand>(log.at(1)).Blasted.at(0).ItemType = EItemType::SuperStone;
  EXPECT_EQ(Replay(10, {}).Run(board, log).ErrorValue(), "A combo brings something else");
}

TEST(Replay, RefusesWhatCannotHaveHappened) {
  // The last line drawn holds tiles 0 to 7, and each line above it the next eight. Tile 9 is
  // therefore the "o" in the second line from below.
  Board board = DrawBoard({
      "RBGRBGRB",
      "YPOYPYYP",
      "GRGRYGPY",
      "OYPBPOBG",
      "ROBRBGRB",
      "YPOYPOYP",
      "GoBRBGRB",
      "OYPY|Ooo",
  });
  board.SetObstacle(26, EObstacleType::Mine);
  board.SetObstacle(4, EObstacleType::Ice);
  const auto join = [](std::vector<int> log, const std::vector<int>& more) {
    log.insert(log.end(), more.begin(), more.end());
    return log;
  };
  // The tap on tile 9 lists the eight tiles around it, each as tile, item and obstacle: "8, 2, 0"
  // is tile 8 with a green stone and no obstacle. Index 5 is the obstacle of that first tile,
  // which icy_bomb changes.
  const std::vector<int> bomb{7, 9, 7, 8, 2,  0, 10, 3,  0, 1, 4,  0, 0, 6,
                              0, 2, 5, 0, 17, 5, 0,  16, 4, 0, 18, 6, 0, 255};
  std::vector<int> icy_bomb = bomb;
  icy_bomb[5] = 1;
  std::vector<int> shuffle{10};
  BoardState(board).AppendSerialized(shuffle);
  shuffle.push_back(255);
  // Many cases build on the swap of 27 and 35. It brings the blue stone of 35 down between those
  // on 26 and 28, so the match 28, 27, 26 is real, and it touches the mine on 26.
  const struct {
    std::vector<int> Log;
    const char* Reason;
  } cases[] = {
      {{5, 27, 35, 255, 3, 28, 27, 26, 255}, "A mine and its command don't agree"},
      {{12, 255, 5, 27, 35, 255}, "A mine and its command don't agree"},
      {{5, 27, 43, 255}, "Swap of tiles that aren't neighbours"},
      {{5, 27, 27, 255}, "Swap of tiles that aren't neighbours"},
      {{5, 0, 1, 255}, "Swap that does nothing"},
      {{5, 27, 35, 255, 3, 2, 1, 0, 255}, "No such match"},
      {{5, 27, 35, 255}, "A match was left out"},
      {{5, 27, 35, 255, 2, 35, 27, 255}, "A match was left out"},
      {{5, 27, 35, 255, 5, 35, 27, 255}, "Two actions in one play"},
      {{5, 27, 35, 255, 11, 255}, "Two actions in one play"},
      {{3, 28, 27, 26, 255}, "A match out of nowhere"},
      {{6, 27, 35, 255, 3, 28, 27, 26, 255}, "A match out of nowhere"},
      {{2, 35, 27, 255}, "A fall out of nowhere"},
      {{11, 255, 1, 56, 8, 255}, "Only stones spawn"},
      {{11, 255, 1, 56, 1, 255}, "Spawn onto an item"},
      {{11, 255, 1, 27, 1, 255}, "Nothing spawns there"},
      {{11, 255, 2, 35, 27, 255}, "No room to fall"},
      {{11, 255, 2, 43, 27, 255}, "Nothing falls that way"},
      {{5, 27, 35, 255, 12, 255, 3, 28, 27, 26, 255, 2, 36, 28, 255, 2, 36, 27, 255},
       "Nothing there can fall"},
      {{5, 12, 4, 255}, "Swap of what can't move"},
      {{5, 44, 52, 255, 4, 6, 9, 44, 51, 52, 53, 54, 255}, "A merge ends beside itself"},
      {{5, 44, 52, 255, 4, 6, 11, 52, 51, 52, 53, 54, 255}, "A merge brings another power-up"},
      {shuffle, "A shuffle out of nowhere"},
      {join({6, 27, 28, 255}, shuffle), "Shuffle of a board that has moves"},
      {{5, 9, 10, 255, 1, 56, 1, 255}, "A power-up didn't go off"},
      {{7, 4, 9, 255}, "Tap on what is blocked"},
      {{7, 9, 8, 255}, "Another power-up lies there"},
      {{7, 9, 7, 8, 1, 0, 255}, "Another item lies there"},
      {{7, 9, 7, 8, 2, 0, 255}, "Blast of other tiles"},
      {icy_bomb, "Another obstacle lies there"},
      {join(bomb, bomb), "Not the next power-up to go off"},
      {{5, 9, 10, 255, 8, 9, 10, 255}, "No combo lies there"},
      {{5, 6, 7, 255, 7, 6, 7, 255}, "Swiped power-ups go off together"},
      {{5, 6, 7, 255, 8, 6, 7, 255}, "Blast of other tiles"},
  };
  // One replay serves all cases, so a refused log must not influence the next run.
  Replay replay(10, {});
  for (const auto& [log, reason] : cases) {
    const auto play = replay.Run(board, ReadBoardCommands(log).SuccessOrThrow());
    ASSERT_FALSE(play.IsSuccessful()) << reason;
    EXPECT_EQ(play.ErrorValue(), reason);
  }
}

}  // namespace
}  // namespace Glintara::Core::Match3
