/*
 * Measures the slowest frame while a swap of two super stones plays on a full board. Each
 * iteration starts from the same drawing, makes the log for the swap and steps the loop until the
 * replay is over. The time of its longest step is the result of the iteration.
 */
#include <algorithm>
#include <benchmark/benchmark.h>
#include <chrono>

#include "engine/stage/objects/template.h"
#include "engine/stage/touch/stepped_stage_fixture.h"
#include "game/board/replay/play_log_fixture.h"
#include "game/match3/moves/board_commands_generator.h"
#include "game/match3/tiles/board_drawing.h"

namespace Glintara::Views::Game {
namespace {

using namespace Engine;
using namespace Core::Match3;

/// Two super stones on a full board. What is measured is the longest frame, without its painting.
void LongestFrameOfTheLargestBlast(benchmark::State& state) {
  Testing::SteppedStage shown;
  Testing::SteppedLoop& main = shown.main;
  shown.drawing.SetWatched(false);
  auto& view = *Template("Board").Make(shown.stage.Root()).Get<BoardAnimationController>();
  // Rows are drawn from the top, so the two stars in the last one are tiles 5 and 6, which the
  // swipe below swaps.
  const Board full = DrawBoard({
      "RGBYPORG",
      "GBYPORGB",
      "RGBYPORG",
      "GBYPORGB",
      "RGBYPORG",
      "GBYPORGB",
      "RGBYPORG",
      "GBYPO**B",
  });

  for (auto _ : state) {
    // `PlayLog` writes the result into its board, so each iteration needs a copy.
    Board board = full;
    view.Show(board);
    BoardCommandsGenerator moves(board, {.ColorWeights = AllColorsAlike}, main.clock, main.random);
    const auto replay = Testing::PlayLog(board, view, moves.GetPlayData(SwipeData{5, 6}).Moves);
    std::chrono::duration<double> longest{0};
    while (!replay.IsCompleted()) {
      const auto begin = std::chrono::steady_clock::now();
      main.Frame();
      longest = std::max<std::chrono::duration<double>>(longest,
                                                        std::chrono::steady_clock::now() - begin);
    }
    state.SetIterationTime(longest.count());
  }
}
// Manual time makes the benchmark report the longest frame instead of the whole iteration.
BENCHMARK(LongestFrameOfTheLargestBlast)->UseManualTime()->Iterations(50);

}  // namespace
}  // namespace Glintara::Views::Game
