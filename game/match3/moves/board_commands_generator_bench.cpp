// How many moves one core plays out, and how long the worst one takes: a phone has 16 ms for a
// frame.

#include <algorithm>
#include <benchmark/benchmark.h>
#include <cstdint>
#include <vector>

#include "engine/runtime/clock.h"
#include "engine/runtime/random.h"
#include "game/match3/moves/board_command_reader.h"
#include "game/match3/moves/board_commands_generator.h"
#include "game/match3/moves/replay.h"
#include "game/match3/tiles/board_creator.h"
#include "game/match3/tiles/board_shuffler.h"
#include "game/match3/tiles/board_state.h"
#include "game/match3/tiles/move_finder.h"
#include "testing/allocations.h"

namespace Glintara::Core::Match3 {
namespace {

constexpr MoveSettings Settings = {.ColorWeights = AllColorsAlike, .MeterSizes = {3, 3, 4}};

// The seeds count up from 0, so each run asks for the same boards and its figures can be compared
// with earlier ones.
std::vector<Board> NewBoards(int count) {
  std::vector<Board> boards;
  for (int seed = 0; seed < count; ++seed) {
    boards.push_back(CreateMatchBoard(AllColorsAlike, seed));
  }
  return boards;
}

/// Random valid swaps on random boards, each down to a settled board that has a valid move.
void ResolveSwaps(benchmark::State& state) {
  struct Situation {
    std::vector<Tile> Tiles;
    SwipeData Swipe;
  };
  Engine::SteppedClock clock;
  Engine::Random random(1);
  MoveFinder move_finder(MatchGrid);
  std::vector<Situation> situations;
  // Chooses the swaps beforehand, so that neither making boards nor searching for moves is timed.
  // Boards without a valid move are left out.
  for (const Board& new_board : NewBoards(1000)) {
    const std::vector<PossibleValidMove>& moves = move_finder.FindValidMoves(new_board);
    if (moves.empty()) continue;
    const PossibleValidMove& move = moves[random.Range(0, static_cast<int>(moves.size()))];
    situations.push_back({new_board.Tiles(), {move.TargetTile, move.EndTile()}});
  }

  // The generator keeps a reference to this board and copies it anew for each action. Changing the
  // tiles in place is therefore enough, and one generator serves all situations.
  Board board(MatchGrid, situations[0].Tiles);
  BoardCommandsGenerator generator(board, Settings, clock, random);
  std::size_t next = 0;
  const auto resolve_next = [&] {
    const Situation& situation = situations[next++ % situations.size()];
    board.SetTiles(situation.Tiles);
    // Refills take their seed from the clock in milliseconds, so 0.001 s moves it on by one.
    clock.Advance(Engine::Seconds(0.001));  // other stones fall each time
    benchmark::DoNotOptimize(generator.GetPlayData(situation.Swipe));
  };
  // Plays every situation once before the timing starts, so that buffers which are kept between
  // moves have grown and the counter shows what a move allocates in the long run.
  for (std::size_t i = 0; i < situations.size(); ++i) resolve_next();

  const std::size_t allocations = Testing::Allocations();
  for (auto _ : state) resolve_next();
  state.SetItemsProcessed(state.iterations());
  // Only allocations since the warm-up count, divided by the number of iterations.
  state.counters["allocations"] =
      benchmark::Counter(static_cast<double>(Testing::Allocations() - allocations),
                         benchmark::Counter::kAvgIterations);
}
BENCHMARK(ResolveSwaps);

/// Replays command logs, as the server does with each play.
void ReplayLogs(benchmark::State& state) {
  Engine::SteppedClock clock;
  Engine::Random random(1);
  MoveFinder move_finder(MatchGrid);
  struct Play {
    Board Before;
    std::vector<int> Log;
  };
  // The logs are written before the timing starts: the loop below measures reading and replaying
  // alone.
  std::vector<Play> plays;
  for (const Board& board : NewBoards(1000)) {
    const std::vector<PossibleValidMove>& moves = move_finder.FindValidMoves(board);
    if (moves.empty()) continue;
    BoardCommandsGenerator generator(board, Settings, clock, random);
    // Copies the log, because the record belongs to a generator that lives only for this round of
    // the loop.
    plays.push_back({board, generator.GetPlayData(moves[0]).Moves});
  }

  Replay replay(Settings.ScoreMultiplier, Settings.MeterSizes);
  std::size_t next = 0;
  for (auto _ : state) {
    const Play& play = plays[next++ % plays.size()];
    const auto commands = ReadBoardCommands(play.Log);
    const auto replayed = replay.Run(play.Before, commands.SuccessValue());
    // A log that can't be replayed marks the benchmark as failed, since its speed would mean
    // nothing.
    if (!replayed.IsSuccessful()) state.SkipWithError("A log can't be replayed");
  }
  state.SetItemsProcessed(state.iterations());
}
BENCHMARK(ReplayLogs);

// Times the move search by itself, over many boards in turn, so that no single layout decides the
// result.
void SearchValidMoves(benchmark::State& state) {
  const std::vector<Board> boards = NewBoards(1000);
  MoveFinder move_finder(MatchGrid);
  std::size_t next = 0;
  for (auto _ : state) {
    benchmark::DoNotOptimize(move_finder.FindValidMoves(boards[next++ % boards.size()]));
  }
  state.SetItemsProcessed(state.iterations());
}
BENCHMARK(SearchValidMoves);

/// A board that stays locked however often it is shuffled: only two stones are free to move.
void GiveUpOnALockedBoard(benchmark::State& state) {
  Board board = NewBoards(1)[0];
  // Ice on tiles 2 to 63 leaves only 0 and 1 free. It has to be there before `tiles` is made from
  // the board.
  for (int tile = 2; tile < 64; ++tile) board.SetObstacle(tile, EObstacleType::Ice);
  BoardState tiles(board);
  MoveFinder move_finder(tiles.Grid());
  const BoardShuffler shuffler(AllColorsAlike);
  std::uint32_t seed = 0;
  for (auto _ : state) {
    // A new seed each time, so the cost isn't that of one lucky order of stones. Success would
    // mean that the search ended early and the worst case wasn't measured.
    if (shuffler.Run(tiles, move_finder, seed++)) state.SkipWithError("The board isn't locked");
  }
}
BENCHMARK(GiveUpOnALockedBoard)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Glintara::Core::Match3
