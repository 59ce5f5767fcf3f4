/*
 * Plays moves on a board view in small steps of a test clock and checks when each stone breaks.
 * The fixture lays out fresh stones, takes the log of a move from the generator and gives it to
 * `PlayLog`, which brings the model to its end state at once while the view still animates. The
 * times come from the view's event for collected stones and are compared as small pictures of the
 * board. The other tests use the same board to look at darkness, texts, sounds and what happens
 * when a screen is destroyed halfway.
 */
#include <array>
#include <cmath>
#include <initializer_list>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "core/text/enum_name.h"
#include "game/board/effects/animations.h"
#include "game/board/replay/play_log_fixture.h"
#include "game/board/view/board_fixture.h"
#include "game/match3/moves/board_command_reader.h"
#include "game/match3/moves/board_commands_generator.h"
#include "game/match3/moves/booster_type.h"
#include "testing/console_texts.h"

namespace Glintara::Views::Game {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using namespace Core::Match3;

using enum EItemType;

using Rows = std::vector<std::string>;

class BlastTimesTest : public Testing::BoardTest {
 protected:
  BlastTimesTest() { ShowStones(); }

  /// Puts the items side by side on a new board, the first one on `tile`.
  void Put(std::initializer_list<EItemType> items, int tile) {
    // Earlier plays have changed the model, so the stones are laid out anew before the items
    // replace some of them.
    ShowStones();
    for (const EItemType item : items) model.SetItemAtIndex(tile++, item);
    // The items were set in the model alone, so the view has to be shown the board once more.
    view.Show(model);
  }

  Rows Tap(int tile) { return Play(moves.GetPlayData(tile).Moves, 0s); }
  Rows Swipe(int from, int to) {
    // The clock starts at the end of the swipe: a 10 in the picture is a tenth of a second after
    // the stones have changed places.
    return Play(moves.GetPlayData(SwipeData{from, to}).Moves,
                BoardAnimationController::SwipeDuration);
  }
  /// On new stones.
  Rows Use(EBoosterType booster, int tile = 0) {
    Put({}, 0);
    return Play(moves.GetPlayData(booster, tile).Moves, 0s);
  }

  // Stands before `moves`, which is given it, because members are initialised in the order of
  // their declaration. The fixed seed makes the plays repeatable.
  Random random{1};
  BoardCommandsGenerator moves{model, {.ColorWeights = AllColorsAlike}, main.clock, random};

 private:
  void ShowStones() {
    // Neighbouring rows are shifted by one stone, so no two neighbours are alike in a row or a
    // column and nothing matches before the move.
    Show({
        "RGBYPORG",
        "GBYPORGB",
        "RGBYPORG",
        "GBYPORGB",
        "RGBYPORG",
        "GBYPORGB",
        "RGBYPORG",
        "GBYPORGB",
    });
  }

  /// A row of text for each row in which stones break, from the top. It says after how many
  /// hundredths of a second each stone breaks.
  Rows Play(const std::vector<int>& log, Seconds begin) {
    // One text of four characters for each tile, by tile index. A tile where no stone is collected
    // in time keeps its dot.
    std::array<std::string, 64> times;
    times.fill("   .");
    bool is_over = false;
    const Seconds start = main.clock.Time() + begin;
    Lifetime listening;
    listening += view.OnAnimationStarted([&](BoardAnimation animation) {
      // The first match or merge ends the record. Stones that match after the fall would otherwise
      // write their times over those of the blast.
      is_over |= animation == BoardAnimation::Match || animation == BoardAnimation::Merge;
    });
    listening += view.OnStoneCollected([&](Vector2 place, EItemType) {
      if (is_over) return;
      const Seconds passed = main.clock.Time() - start;
      std::string& time = times.at(view.Grid().GetIndexByPosition(place));
      // Padding and then cutting from the front keeps four characters: 0.1s becomes "   10", cut
      // to "  10", and 1.05s becomes " 105".
      time = "   " + std::to_string(std::lround(passed / 0.01s));
      time.erase(0, time.size() - 4);
    });
    view.SetMyTurn(false);
    const auto replay = Testing::PlayLog(model, view, log);
    while (!replay.IsCompleted()) main.Frame(0.01s);
    // A replay that was cancelled is completed too, so the end of the loop alone doesn't show that
    // it played to its end.
    EXPECT_TRUE(replay.IsDone());
    // Effects may outlast the replay. They get time to end before the view is compared with the
    // model.
    main.Run(1.5s);
    ExpectToShowTheModel();

    Rows drawn;
    // Tile 0 is at the bottom left, so the rows are read from 7 down to 0 to look as they do on
    // the screen.
    for (int row = 7; row >= 0; --row) {
      std::string line;
      for (int column = 0; column < 8; ++column) line += times[row * 8 + column];
      // Rows without a time are left out, so a picture doesn't tell how high on the board its rows
      // are.
      if (line.find_first_of("0123456789") != std::string::npos) drawn.push_back(line);
    }
    return drawn;
  }
};

TEST_F(BlastTimesTest, PowerUpsHitTheirTilesWhenTheyGetThere) {
  // Tile 27 is column 3 of row 3, so the blast covers columns 2 to 4 of rows 2 to 4. The tile of
  // the bomb itself stays a dot, as no stone is collected there.
  Put({Bomb}, 27);
  EXPECT_EQ(Tap(27), Rows({"   .   .  10  10  10   .   .   .",  //
                           "   .   .  10   .  10   .   .   .",  //
                           "   .   .  10  10  10   .   .   ."}));
  // A rocket needs 0.02s and then 0.1s for each tile of distance: from column 2, the stone in
  // column 7 is five tiles away and breaks at 52.
  Put({HorizontalRocket}, 26);
  EXPECT_EQ(Tap(26), Rows({"  22  12   .  12  22  32  42  52"}));
  Put({Propeller}, 26);
  EXPECT_EQ(Tap(26), Rows({"   .   .  10   .   .   .  60   .",  //
                           "   .  10   .  10   .   .   .   .",  //
                           "   .   .  10   .   .   .   .   ."}));
}

TEST_F(BlastTimesTest, APowerUpGoesOffWhenABlastReachesIt) {
  // The rocket passes tile 25 at 12 and gets to the bomb on tile 26 at 22. The bomb takes another
  // 10, so the stones around it break at 32, except the one on tile 25, which is already gone.
  Put({HorizontalRocket, Red, Bomb}, 24);
  EXPECT_EQ(Tap(24), Rows({"   .  32  32  32   .   .   .   .",  //
                           "   .  12   .  32  42  52  62  72",  //
                           "   .  32  32  32   .   .   .   ."}));
}

TEST_F(BlastTimesTest, CombosHitFromTheInsideOut) {
  // The blast spreads from tile 28, where the swipe ends. In the outer rows, columns 4 and 5 break
  // first and column 0 last.
  Put({Bomb, HorizontalRocket}, 27);
  EXPECT_EQ(Swipe(27, 28), Rows({"  50  40  30  20  10  10  20  30",  //
                                 "  40  30  20   .   .  10  20  30",  //
                                 "  50  40  30  20  10  10  20  30"}));
  // Both rockets start from tile 1, where the swipe ends. The first neighbours break at 16 and
  // each further tile 10 later, up to 76 in the top row, seven tiles away.
  Put({HorizontalRocket, VerticalRocket}, 0);
  EXPECT_EQ(Swipe(0, 1), Rows({"   .  76   .   .   .   .   .   .",  //
                               "   .  66   .   .   .   .   .   .",  //
                               "   .  56   .   .   .   .   .   .",  //
                               "   .  46   .   .   .   .   .   .",  //
                               "   .  36   .   .   .   .   .   .",  //
                               "   .  26   .   .   .   .   .   .",  //
                               "   .  16   .   .   .   .   .   .",  //
                               "   .   .  16  26  36  46  56  66"}));
}

TEST_F(BlastTimesTest, BoostersStrikeInTheirOwnRhythm) {
  // The hammer hits a tile and its direct neighbours at the same moment. In the corner only two of
  // the neighbours are on the board.
  EXPECT_EQ(Use(EBoosterType::Hammer, 0), Rows({" 105   .   .   .   .   .   .   .",  //
                                                " 105 105   .   .   .   .   .   ."}));
  // Two stones break at a time, from the middle of the row outwards, 0.15s after the pair before.
  EXPECT_EQ(Use(EBoosterType::LineBomb, 27), Rows({" 147 132 117 102 102 117 132 147"}));
  EXPECT_EQ(Use(EBoosterType::Triceratops), Rows({"   1  25  50  75 100 125 150 175",  //
                                                  "   1  25  50  75 100 125 150 175"}));
}

TEST_F(BlastTimesTest, TheBoardIsDarkWhileBoltsStrike) {
  Put({SuperStone}, 27);
  const auto replay = Testing::PlayLog(model, view, moves.GetPlayData(SwipeData{27, 28}).Moves);
  const Image& night = *board.Child("Night")->Get<Image>();
  // A moment in the middle of the strikes, when the night has to be at its full strength.
  main.Run(1.1s);
  EXPECT_EQ(night.Alpha(), 0.5f);
  while (!replay.IsCompleted()) main.Frame(0.01s);
  EXPECT_EQ(night.Alpha(), 0);
}

TEST_F(BlastTimesTest, AMineUnderAPowerUpIsSpokenOfLikeAnyOther) {
  const auto play = [this](const std::vector<int>& log) {
    const Object& words = *board.Child("Texts/Mine");
    bool is_told = false;
    const auto replay = Testing::PlayLog(model, view, log);
    while (!replay.IsCompleted()) {
      main.Frame(0.01s);
      // The text is at its full size for only part of the play, so it is looked for in each frame.
      is_told |= words.Scale().x == 1;
    }
    EXPECT_TRUE(is_told);
    main.Run(1.5s);
  };
  Put({Bomb, HorizontalRocket}, 27);
  // `Put` has already shown the board, so the mine needs another `Show` to be seen under the
  // power-up.
  model.SetObstacle(27, EObstacleType::Mine);
  view.Show(model);
  play(moves.GetPlayData(SwipeData{27, 28}).Moves);

  Put({Bomb}, 27);
  model.SetObstacle(27, EObstacleType::Mine);
  view.Show(model);
  play(moves.GetPlayData(27).Moves);
}

TEST_F(BlastTimesTest, EveryBoosterDoesSomethingToTheBoard) {
  for (const BoosterFacts& booster : AllBoosters) {
    if (!booster.IsBuilt() || booster.Class == BoosterClass::Defence) continue;
    SCOPED_TRACE(Qorvel::Core::EnumName(booster.Type));
    // The play has also changed `model`, so the obstacles that the booster left can be read from
    // it below.
    const bool has_hit = !Use(booster.Type, 27).empty();
    // Boosters of the class `Score` have to break stones. The others that get here break none that
    // count and have to leave obstacles instead.
    EXPECT_TRUE(booster.Class == BoosterClass::Score ? has_hit : model.HasAnyObstacles());
  }
}

TEST_F(BlastTimesTest, TheRivalsScoreBoostersAreHeardAtOnceAndTheirHolesCloseSoon) {
  view.SetMyTurn(false);
  const auto use = [this](EBoosterType booster, int tile) {
    SCOPED_TRACE(tile);
    Put({}, 0);
    const PlayData& play = moves.GetPlayData(booster, tile);
    const auto log = ReadBoardCommands(play.Moves).SuccessValue();
    std::vector<BoardAnimation> heard;
    const Handle hearing =
        view.OnAnimationStarted([&](BoardAnimation animation) { heard.push_back(animation); });
    Seconds last_hit{0};
    const Handle collecting =
        view.OnStoneCollected([&](Vector2, EItemType) { last_hit = main.clock.Time(); });

    const Seconds start = main.clock.Time();
    // Played without `ReplayMoves`, so neither its lock nor its last pause is in the measured
    // time. The board holds only stones, so there is no power-up to reach.
    const Task<> shown = PlayBooster(view, std::get<UseBoosterCommand>(log.front()), [](int) {});
    // No frame has run yet: the sound has to start within the call itself.
    ASSERT_FALSE(heard.empty());
    EXPECT_EQ(heard.front(), BoardAnimation::RivalBooster);
    while (!shown.IsCompleted()) main.Frame(0.01s);
    EXPECT_LE(main.clock.Time() - last_hit, 0.7s) << "the effect ends too long after its last hit";
    EXPECT_GE(play.TotalTime * 1ms, last_hit - start) << "it costs time of the turn";
  };
  for (const BoosterFacts& booster : AllBoosters) {
    if (!booster.IsBuilt() || booster.Class != BoosterClass::Score) continue;
    SCOPED_TRACE(Qorvel::Core::EnumName(booster.Type));
    use(booster.Type, 27);
    use(booster.Type, 0);  // some take longest from a corner
  }
}

TEST_F(BlastTimesTest, NothingIsLeftOfAnEffectWhoseScreenIsGone) {
  const Testing::ConsoleTexts console;
  const auto leave_during = [this](const std::vector<int>& log) {
    for (const Seconds time : {0.05s, 0.45s, 0.7s, 1.3s, 2.9s}) {
      Object& screen_to_leave = Template("Board").Make(stage.Root());
      auto& left = *screen_to_leave.Get<BoardAnimationController>();
      // Each screen plays on a copy, so `model` stays the board that the log was made for.
      Board same = model;
      left.Show(same);
      const auto replay = Testing::PlayLog(same, left, log);
      main.Run(time);
      screen_to_leave.Destroy();
      main.Run(0.1s);
      // Completed, not cancelled: a short effect may have ended before its screen is left.
      EXPECT_TRUE(replay.IsCompleted());
    }
  };
  for (const auto& power_ups : {std::pair{SuperStone, SuperStone},
                                {Propeller, Propeller},
                                {Propeller, Bomb},
                                {SuperStone, HorizontalRocket}}) {
    Put({power_ups.first, power_ups.second}, 27);
    leave_during(moves.GetPlayData(SwipeData{27, 28}).Moves);
  }
  // The last pair of power-ups is still on the board here, as only copies were played on.
  for (const auto booster : {EBoosterType::Meteor, EBoosterType::SlingShot, EBoosterType::Mine}) {
    leave_during(moves.GetPlayData(booster, 27).Moves);
  }
  // An effect that outlived its screen gets time to run on and write to the console before the
  // console is checked.
  main.Run(3s);
  EXPECT_TRUE(console.empty());
}

}  // namespace
}  // namespace Glintara::Views::Game
