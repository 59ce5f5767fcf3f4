#include "game/match3/moves/replay.h"

#include <chrono>
#include <gtest/gtest.h>
#include <initializer_list>
#include <set>
#include <utility>
#include <variant>
#include <vector>

#include "engine/runtime/clock.h"
#include "engine/runtime/random.h"
#include "game/match3/moves/board_command_reader.h"
#include "game/match3/moves/board_commands_generator.h"
#include "game/match3/moves/testing.h"
#include "game/match3/tiles/board.h"
#include "game/match3/tiles/board_shuffler.h"
#include "game/match3/tiles/move_finder.h"

namespace Glintara::Core::Match3 {
namespace {

class Dice {
 public:
  explicit Dice(int seed) : _random(seed) {}

  int Roll(int count) { return _random.Range(0, count); }
  bool OneIn(int count) { return Roll(count) == 0; }
  template <class T>
  T Pick(std::initializer_list<T> choices) {
    return choices.begin()[Roll(static_cast<int>(choices.size()))];
  }

 private:
  Engine::Random _random;
};

/// Boards of all sorts, and far from what a match looks like: few colors or many, full of power-ups
/// or of obstacles, with holes, and with spawners that bring a single color or nothing at all.
Board RollBoard(Dice& dice) {
  SpawnerPreset weights = AllColorsAlike;
  if (dice.OneIn(20)) {
    weights = {};
    for (int count = dice.Roll(4); count > 0; --count) {
      weights.WeightOf(Colors[dice.Roll(6)]) = dice.Roll(50);
    }
  }
  const int color_count = 1 + dice.Roll(6);
  const int power_ups = dice.Pick({0, 3, 10, 50, 100});
  const int obstacles = dice.Pick({0, 0, 5, 30, 80});
  const int holes = dice.Pick({0, 0, 0, 10});

  std::vector<Tile> tiles(64);
  for (int index = 0; index < 64; ++index) {
    Tile& tile = tiles[index];
    tile = {.TileType = ETileType::Refillable,
            .ItemType = Colors[dice.Roll(color_count)],
            .SpawnerValue = index >= 56 ? 1 : 0,
            .SpawnerPreset = weights};
    if (dice.Roll(100) < power_ups) tile.ItemType = static_cast<EItemType>(7 + dice.Roll(5));
    if (dice.Roll(100) < obstacles)
      tile.ObstacleType = static_cast<EObstacleType>(1 + dice.Roll(3));
    if (dice.Roll(100) < holes) tile.ItemType = EItemType::None;
    if (dice.Roll(100) < holes) tile.TileType = ETileType::Disabled;
  }
  return Board(MatchGrid, std::move(tiles));
}

SwipeData RollSwipe(Dice& dice) {
  const int start = dice.Roll(64);
  const int column = start % 8;
  const int row = start / 8;
  // To either side, but back from an edge.
  const auto step = [&](int place) { return place == 0 || (place < 7 && dice.OneIn(2)) ? 1 : -1; };
  return {start, dice.OneIn(2) ? start + step(column) : start + 8 * step(row)};
}

const PlayData& RollAction(Dice& dice, BoardCommandsGenerator& generator) {
  const int kind = dice.Roll(10);
  if (kind < 5) return generator.GetPlayData(RollSwipe(dice));
  if (kind < 7) return generator.GetPlayData(dice.Roll(64));
  if (kind < 9) {
    const auto booster = static_cast<EBoosterType>(dice.Roll(24));
    return generator.GetPlayData(booster, dice.Roll(64));
  }
  return generator.GetPlayDataToRemoveObstacles();
}

constexpr MoveSettings Settings = {.ScoreMultiplier = 10,
                                   .MeterSizes = {.Red = 3, .Blue = 3, .Yellow = 4}};

void ExpectSamePlay(const PlayData& play, const ReplayedPlay& replayed) {
  std::vector<int> board;
  replayed.Board.AppendSerialized(board);
  EXPECT_EQ(board, play.BoardLastState);
  EXPECT_EQ(replayed.IsValid, play.IsValid);
  EXPECT_EQ(replayed.UsedBooster, play.HasAnyMoves() ? play.UsedBoosterType : EBoosterType::None);
  EXPECT_EQ(replayed.HitsMine, PlayData::HitsMineObstacle(play.Moves));
  if (replayed.RemovesObstacles) return;  // what falls then earns nothing, but is shown
  EXPECT_EQ(replayed.HasExtraMove, play.HasExtraMove);
  EXPECT_EQ(replayed.Score, play.Score);
  EXPECT_EQ(replayed.MeterFills.Red, play.CollectedRedCount);
  EXPECT_EQ(replayed.MeterFills.Blue, play.CollectedBlueCount);
  EXPECT_EQ(replayed.MeterFills.Yellow, play.CollectedYellowCount);
}

/// Whether players have something to do, or at least nothing could help them.
bool IsPlayable(BoardState board, MoveFinder& move_finder, const SpawnerPreset& color_weights,
                std::uint32_t seed) {
  return move_finder.HasValidMove(board) ||
         !BoardShuffler(color_weights).Run(board, move_finder, seed);
}

TEST(Replay, EveryLogLeadsToWhatTheMoverAnnounced) {
  MoveFinder move_finder(MatchGrid);
  Replay replay(Settings.ScoreMultiplier, Settings.MeterSizes);
  std::set<std::size_t> kinds;
  for (int seed = 0; seed < 5000; ++seed) {
    Dice dice(seed);
    Board board = RollBoard(dice);
    MoveSettings settings = Settings;
    settings.ColorWeights = board.Tiles()[0].SpawnerPreset;
    Engine::SteppedClock clock{Engine::UtcTime(std::chrono::seconds(seed))};
    Engine::Random random(seed);
    BoardCommandsGenerator generator(board, settings, clock, random);
    for (int action = 0; action < 4; ++action) {
      const PlayData& play = RollAction(dice, generator);
      const auto commands = ReadBoardCommands(play.Moves);
      ASSERT_TRUE(commands.IsSuccessful()) << commands.ErrorValue() << "\n" << play.ToString();
      const auto replayed = replay.Run(board, commands.SuccessValue());
      ASSERT_TRUE(replayed.IsSuccessful())
          << replayed.ErrorValue() << "\nboard " << board.ToString() << "\n"
          << play.ToString();
      ExpectSamePlay(play, replayed.SuccessValue());
      if (HasFailure()) {
        FAIL() << "seed " << seed << ", action " << action << "\nboard " << board.ToString() << "\n"
               << play.ToString();
      }
      replayed.SuccessValue().Board.CopyTo(board);
      if (play.HasAnyMoves()) {
        EXPECT_TRUE(IsPlayable(board, move_finder, settings.ColorWeights, seed));
      }
      for (const BoardCommand& command : commands.SuccessValue()) kinds.insert(command.index());
    }
  }
  EXPECT_EQ(kinds.size(), std::variant_size_v<BoardCommand>);  // nothing was left out
}

}  // namespace
}  // namespace Glintara::Core::Match3
