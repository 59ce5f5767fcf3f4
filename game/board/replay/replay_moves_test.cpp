#include "game/board/replay/replay_moves.h"

#include <gtest/gtest.h>

#include "engine/stage/graphics/drawing.h"
#include "engine/stage/objects/stage.h"
#include "engine/stage/objects/template.h"
#include "engine/stage/touch/touches.h"
#include "engine/stage/tweens/tweens.h"
#include "game/match3/moves/random_plays.h"
#include "game/match3/tiles/board_drawing.h"
#include "testing/stepped_loop.h"

namespace Glintara::Views::Game {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using namespace Core::Match3;

constexpr MoveSettings Settings = {.ScoreMultiplier = 1, .MeterSizes = {3, 3, 4}};

class ReplayMovesTest : public testing::Test {
 protected:
  ReplayMovesTest() { drawing.SetWatched(false); }

  void ExpectToShow(const Board& model) {
    for (const int tile : MatchGrid.AllTiles()) {
      const Ref<Item> item = view.Registry().GetItemByIndex(tile);
      EXPECT_EQ(item ? item->ItemType() : EItemType::None, model.GetItemAtIndex(tile));
      if (!item) continue;
      EXPECT_TRUE(item->Owner().IsShown());
      EXPECT_EQ(view.Grid().GetIndexByPosition(item->Owner().Position()), tile);
    }
    EXPECT_FALSE(view.IsAnimating());
    EXPECT_FALSE(model.AnyTilesLocked());
  }

  Testing::SteppedLoop main;
  Screen screen = Screen::InMemory(108, 192);
  Touches touches{main.loop};
  Tweens tweens{main.loop};
  Drawing drawing{main.loop, screen};
  Stage stage{main.loop};
  BoardAnimationController& view =
      *Template("Board").Make(stage.Root()).Get<BoardAnimationController>();
};

TEST_F(ReplayMovesTest, EveryPlayEndsOnTheBoardThatItWasResolvedTo) {
  for (int seed = 0; seed < 100; ++seed) {
    Dice dice(seed);
    Board board = RollBoard(dice);
    MoveSettings settings = Settings;
    settings.ColorWeights = board.Tiles()[0].SpawnerPreset;
    Random random(seed);
    BoardCommandsGenerator generator(board, settings, main.clock, random);
    view.Show(board);
    for (int action = 0; action < 4; ++action) {
      const PlayData play = RollAction(dice, generator);
      const std::string before = board.ToString();
      const auto replay = ReplayMoves(view, play.Moves);
      for (int frame = 0; frame < 20000 && !replay.IsCompleted(); ++frame) main.Frame(0.1s);
      ASSERT_TRUE(replay.IsDone()) << seed << " " << action << " " << play.Moves.size();
      EXPECT_TRUE(replay.Result().IsSuccessful());
      main.Run(1.5s);
      std::vector<int> encoded;
      BoardState(board).AppendSerialized(encoded);
      EXPECT_EQ(encoded, play.BoardLastState);
      ExpectToShow(board);
      if (HasFailure()) {
        FAIL() << "seed " << seed << ", action " << action << "\nboard " << before << "\n"
               << play.ToString();
      }
    }
  }
}

}  // namespace
}  // namespace Glintara::Views::Game
