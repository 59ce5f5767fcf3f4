/*
 * Checks that replays leave the board view as the rules resolved the move, whatever the move is.
 * Random boards and actions are compared with the serialized board, the score and the model after
 * each play. Further tests look at what happens on the way: missing pictures, a screen that is
 * left, the distance between falling stones and the number of objects. They share a `Play` that
 * steps the clock until the replay has ended.
 */
#include "game/board/replay/replay_moves.h"

#include <gmock/gmock.h>
#include <string>
#include <vector>

#include "engine/storage/folders.h"
#include "game/board/replay/play_log_fixture.h"
#include "game/board/view/board_fixture.h"
#include "game/match3/moves/random_plays_fixture.h"
#include "testing/console_texts.h"

namespace Glintara::Views::Game {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using namespace Core::Match3;

class ReplayMovesTest : public Testing::BoardTest {
 protected:
  /// In steps of a tenth of a second: thousands of them play out in no time.
  void Play(const std::vector<int>& log) {
    const auto replay = Testing::PlayLog(model, view, log);
    while (!replay.IsCompleted()) main.Frame(0.1s);
    EXPECT_TRUE(replay.IsDone());
  }
};

/// Plays on other boards each time with --gtest_shuffle --gtest_repeat=20.
TEST_F(ReplayMovesTest, EveryPlayEndsAsItWasResolved) {
  constexpr int BoardCount = 250;
  // Without shuffling, the seed of the test run is 0 and the boards are 0 to 249. A seed of 3
  // gives 750 to 999, so different seeds share no boards.
  const int first = BoardCount * testing::UnitTest::GetInstance()->random_seed();
  int collected = 0;
  const Handle counting = view.OnStoneCollected([&](Vector2, EItemType) { ++collected; });
  for (int seed = first; seed < first + BoardCount; ++seed) {
    Dice dice(seed);
    model = RollBoard(dice);
    Random random(seed);
    BoardCommandsGenerator generator(model, {.ColorWeights = model.Tiles()[0].SpawnerPreset},
                                     main.clock, random);
    view.Show(model);
    for (int action = 0; action < 4; ++action) {
      const PlayData play = RollAction(dice, generator);
      const std::string before = model.ToString();
      const auto commands = ReadBoardCommands(play.Moves).SuccessValue();
      // Resolved before the play, which replaces `model` by the result. The score has to be the
      // number of stones that the view then collects.
      const int earned = Replay(1, {}).Run(model, commands).SuccessValue().Score;
      collected = 0;
      Play(play.Moves);
      EXPECT_EQ(collected, earned);
      main.Run(1.5s);  // a mine may still hold the board
      std::vector<int> tiles;
      BoardState(model).AppendSerialized(tiles);
      EXPECT_EQ(tiles, play.BoardLastState);
      ExpectToShowTheModel();
      // The next action would start from the wrong board, so the first failure ends the test and
      // prints what is needed to repeat it.
      if (HasFailure()) {
        FAIL() << "seed " << seed << ", action " << action << "\nboard " << before << "\n"
               << play.ToString();
      }
    }
  }
}

TEST_F(ReplayMovesTest, NoEffectWaitsForItsPictures) {
  Show({"RGBYPO*x", "o-|RGBYP", "RGBYPORG", "GBYPORGB", "RGBYPORG", "GBYPORGB", "RGBYPORG",
        "GBYPORGB"});
  Random random{1};
  BoardCommandsGenerator moves{model, {.ColorWeights = AllColorsAlike}, main.clock, random};
  SetAssetsFolder("nowhere");  // what the layout doesn't name would be read from there now
  const Testing::ConsoleTexts console;
  for (const auto& booster : AllBoosters) Play(moves.GetPlayData(booster.Type, 27).Moves);
  // The tiles on which the drawing above puts its signs: 62 and 63 end the top row, 48 to 50 begin
  // the row below.
  for (const int power_up : {48, 49, 50, 62, 63}) Play(moves.GetPlayData(power_up).Moves);
  // `EXPECT` rather than `ASSERT`, so that a failure doesn't skip the line that restores the
  // folder for later tests.
  EXPECT_THAT(console, testing::IsEmpty()) << "Board.xml names pictures";
  SetAssetsFolder({});
}

/// A board that matches are played on, and what a swap of its first two rows does there.
class SwapTest : public ReplayMovesTest {
 protected:
  SwapTest() {
    // A swap of tiles 1 and 9 brings the red stone up between the two others in the second row
    // from below, which makes three in tiles 8 to 10.
    Show({
        "RGBYPORG",
        "GBYPORGB",
        "RGBYPORG",
        "GBYPORGB",
        "RGBYPORG",
        "GBYPORGB",
        "RGRYPORG",
        "GRYPORGB",
    });
  }

  std::vector<int> Resolve(const SwipeData& swipe) { return moves.GetPlayData(swipe).Moves; }

  Random random{1};
  BoardCommandsGenerator moves{model, {.ColorWeights = AllColorsAlike}, main.clock, random};
};

TEST_F(SwapTest, NothingGoesOnWhenTheScreenIsLeft) {
  const std::vector<int> log = Resolve({1, 9});
  // Leaves at steps from the very start to just before 0.65s. The replay has to be still running
  // at each of them, as it must end cancelled.
  for (Seconds time{0}; time < 0.65s; time += 0.05s) {
    Object& screen_to_leave = Template("Board").Make(stage.Root());
    auto& left = *screen_to_leave.Get<BoardAnimationController>();
    Board same = model;
    left.Show(same);
    const auto replay = Testing::PlayLog(same, left, log);
    main.Run(time);
    screen_to_leave.Destroy();
    main.Run(0.1s);
    EXPECT_TRUE(replay.IsCancelled());
  }
}

TEST_F(SwapTest, StonesFallBehindEachOther) {
  model.SetItemAtIndex(27, EItemType::Bomb);
  view.Show(model);
  // The middle of the top row plus half a cell. Stones above this edge are not yet on the board
  // and may be close together.
  const float upper_edge = view.Grid().GetPositionByIndex(63).y + GridBuilder::CellSize / 2;
  const auto replay = Testing::PlayLog(model, view, moves.GetPlayData(27).Moves);
  while (!replay.IsCompleted()) {
    main.Frame(0.01s);
    std::vector<Vector2> seen;
    for (const Object* item : board.Child("Items")->Children()) {
      const Vector2 place = item->Position();
      if (!item->IsShown() || place.y > upper_edge) continue;
      // Each stone is compared with those seen before it in the same frame, so every pair is
      // checked once.
      for (const Vector2 other : seen) ASSERT_GT((place - other).Length(), 1.3f);
      seen.push_back(place);
    }
  }
}

TEST_F(SwapTest, ALongMatchMakesNoObjectsAnew) {
  const auto count = [this] {
    std::size_t objects = 0;
    for (const auto part : {"Items", "Obstacles", "Effects"}) {
      // Hidden children count too, so the number stays the same only if objects are used again.
      objects += board.Child(part)->Children().size();
    }
    return objects;
  };
  Dice dice(1);
  const std::size_t before = count();
  for (int move = 0; move < 200; ++move) Play(RollAction(dice, moves).Moves);
  EXPECT_EQ(count(), before);
}

}  // namespace
}  // namespace Glintara::Views::Game
