/*
 * Measures what a match costs: the processor time of each frame while one very long move is shown,
 * and the heap that is in use after every fifth match of twenty. Both run on the loop of a
 * `WatchedMatch`, which is stepped by hand. The first puts a prepared board and its recorded move
 * in a `SinglePlaySetup`, makes that current and then builds the screen. Results leave through the
 * counters of the state.
 */
#include <algorithm>
#include <benchmark/benchmark.h>
#include <ctime>
#include <malloc.h>
#include <vector>

#include "game/board/view/board_animation_controller.h"
#include "game/match3/moves/board_command_reader.h"
#include "game/match3/tiles/board_drawing.h"
#include "game/session/single_play_setup.h"
#include "game/session/watched_match_fixture.h"

namespace Glintara::Views::Game {
namespace {

using namespace Engine;
using namespace Core::Match3;
using namespace std::chrono_literals;

/// Two super stones empty the whole board, and the stones that fall match again and again. This
/// measures the work of each frame, without its painting.
void FramesOfALongReplay(benchmark::State& state) {
  const Board board = DrawBoard({
      "RGBYPORG",
      "GBYPORGB",
      "RGBYPORG",
      "GBYPORGB",
      "RGBYPORG",
      "GBYPORGB",
      "RGBYPORG",
      "GBYPO**B",
  });
  WatchedMatch match(1);
  BoardCommandsGenerator moves(board, {.ColorWeights = AllColorsAlike}, match.main.clock,
                               match.main.random);
  SinglePlaySetup setup{.Match{.Board = moves.GetBoardLastState()}};
  // The swipe joins the two stars, which are the sixth and seventh stones of the last row drawn,
  // so tiles count from the bottom left.
  setup.Moves = moves.GetPlayData(SwipeData{5, 6}).Moves;
  const MakeCurrent current_setup(setup);
  state.counters["records"] =
      static_cast<double>(ReadBoardCommands(setup.Moves).SuccessValue().size());

  std::vector<double> frames;
  for (auto _ : state) {
    Object& screen = Template("GameScene").Make(match.stage.Root());
    const auto& board_view = *screen.Child("Board")->Get<BoardAnimationController>();
    // The frames before the board starts to move are left out, as they would pull the percentile
    // down.
    match.main.Run(0.9s);
    while (board_view.IsReady()) match.main.Frame();
    while (!board_view.IsReady()) {
      const std::clock_t begin = std::clock();
      match.main.Frame();
      frames.push_back(static_cast<double>(std::clock() - begin) * 1000 / CLOCKS_PER_SEC);
    }
    screen.DestroyNow();
  }
  std::ranges::sort(frames);
  // With 200 frames this is index 190, so nine frames sort after it.
  state.counters["95% ms"] = frames[frames.size() * 95 / 100];
  state.counters["longest ms"] = frames.back();
}
BENCHMARK(FramesOfALongReplay)->Iterations(1)->Unit(benchmark::kMillisecond);

/// Measures how much memory the program holds after each match.
void MatchesInARow(benchmark::State& state) {
  WatchedMatch match(1);
  for (auto _ : state) {
    for (int count = 1; count <= 20; ++count) {
      match.PlayUntil("GameScene");
      match.PlayUntil("GameEndScene");
      if (count % 5 != 0) continue;
      state.counters["KB after " + std::to_string(count)] =
          static_cast<double>(mallinfo2().uordblks) / 1024;
    }
  }
}
BENCHMARK(MatchesInARow)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Glintara::Views::Game
