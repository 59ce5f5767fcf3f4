/*
 * Plays the tutorial with simulated touches and checks that it leads to its end, takes no other
 * move, waits for slow players and can be left. Way holds the right gesture for each of the 17
 * lessons in their order, so a change to the lessons has to be made there as well. FirstDuel
 * enters the scripted duel in its constructor, and Follow repeats a gesture until its lesson is
 * over. Do notices that end by watching the bird's speech from frame to frame, in bird_speaks and
 * learned.
 */
#include <gmock/gmock.h>
#include <span>
#include <string>
#include <vector>

#include "framework/screens/popup_system.h"
#include "game/match3/tiles/board_drawing.h"
#include "game/session/watched_match_fixture.h"
#include "game/shell/models/first_time_config.h"

namespace Glintara::Tutorial {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using Core::Match3::MatchGrid;

/// What a player does with one finger: taps a part of the screen, or touches the board.
struct Gesture {
  // If this is empty, the gesture touches the board at the two tiles below; otherwise it taps this
  // part and the tiles stay -1.
  std::string part;
  int from = -1;
  int to = -1;

  bool operator==(const Gesture&) const = default;
};

Gesture Swipe(int from, int to) {
  return {.from = from, .to = to};
}
Gesture Tap(int tile) {
  // A tap ends where it began, so equal tiles tell it from a swipe.
  return Swipe(tile, tile);
}
const Gesture Continue{.part = "TapToContinue"};
const Gesture ScoreBooster{.part = "You/ScoreBooster"};
const Gesture Attack{.part = "You/Attack"};

// Tap(38) stands for any tile of column 6, as 38 is 4 * 8 + 6. The other gestures on the board
// match the tiles of their lessons exactly.
const std::vector<Gesture> Way{Continue,      Continue, Continue,      Continue, Swipe(35, 27),
                               ScoreBooster,  Tap(38),  Swipe(51, 43), Continue, Swipe(60, 52),
                               Attack,        Tap(20),  Continue,      Continue, Tap(20),
                               Swipe(58, 59), Continue};

/// Mira plays her first duel.
struct FirstDuel : Views::Game::WatchedMatch {
  FirstDuel() : WatchedMatch(1) {
    mira.SetWatching(true);
    auto& duel = Data::GameManager::Current();
    // The kind of session and its boosters are set before the scene is entered, because the scene
    // is built for the duel as it finds it.
    duel.SetSessionAsTutorial();
    Data::BoosterManager::Current().Update(duel.Data());
    mira.ChangeScene("GameScene");
    Frame();
  }

  bool IsInLesson() const { return mira.Scene() == "GameScene" && mira.Sees("Lesson"); }

  void WaitForLesson() {
    for (int frame = 0; !IsInLesson(); ++frame) {
      // A tutorial that hangs fails here instead of looping forever. The assertion only leaves
      // this function, and the calling test goes on.
      ASSERT_LT(frame, 1000);
      Frame();
    }
  }

  /// A finger comes, moves and goes in three frames.
  void Do(const Gesture& gesture) {
    if (gesture.part.empty()) {
      mira.Swipe(gesture.from, gesture.to);
    } else {
      mira.Tap(gesture.part);
    }
    // At 0.01 seconds a frame, a gesture takes 0.03 seconds.
    for (int frame = 0; frame < 3; ++frame) {
      main.Frame(0.01s);
      const bool speaks = IsInLesson() && mira.Sees("Speech");
      // The exchange stores the new state and yields the old one, so a lesson counts once, in the
      // frame in which the speech goes away. A speech that stays away counts nothing more.
      if (std::exchange(bird_speaks, speaks) && !speaks) ++learned;
    }
    mira.Update();
  }

  /// Makes this gesture again and again from the first moment on. Returns how long it takes to
  /// count.
  Seconds Follow(const Gesture& gesture) {
    WaitForLesson();
    const Seconds begin = main.clock.RealTime();
    // Gives up after three seconds. The result is then far above the times that the first test
    // expects, so a gesture without effect fails there.
    for (const int before = learned; learned == before && main.clock.RealTime() < begin + 3s;) {
      Do(gesture);
    }
    return main.clock.RealTime() - begin;
  }

  /// Skips the tutorial, and confirms it.
  void Skip() {
    mira.Tap("Exit");
    Run(0.6s);
    ASSERT_TRUE(popups.CurrentPopup());
    // The question alone must not leave the table yet.
    ASSERT_EQ(mira.Scene(), "GameScene");
    Testing::Tap(*popups.CurrentPopup()->Owner().Child("Action"));
    Run(1s);
  }

  /// All that the player's touches can change.
  std::string State() const {
    // The words are included because a gesture that ends a lesson may leave the board and the
    // scores as they were.
    const Data::GameManager& duel = mira.Match();
    return duel.Board().ToString() + mira.Reads("Words") +
           testing::PrintToString(duel.Data().Scores) + std::to_string(duel.Data().RemainingMoves);
  }

  bool bird_speaks = false;
  int learned = 0;
};

TEST(TutorialTest, LeadsThroughTheFirstDuel) {
  FirstDuel duel;
  std::vector<std::string> requests;
  const Handle listening = duel.backend.OnMessage([&](const std::string& message) {
    // Collects the messages that begin with "> " except for pings; the list must be empty in the
    // end, as the tutorial is played without the server.
    if (message.starts_with("> ") && !message.starts_with("> [Ping")) requests.push_back(message);
  });
  for (const Gesture& gesture : Way) {
    SCOPED_TRACE(duel.mira.Reads("Words"));
    // Whoever has tapped there already goes on a little later.
    EXPECT_NEAR(duel.Follow(gesture).count(), gesture == Continue ? 1.65 : 0.4, 0.06);
  }
  duel.Run(0.2s);
  EXPECT_EQ(duel.mira.Scene(), "GameEndScene");
  EXPECT_TRUE(duel.mira.Match().HasWon());
  // One for each ChangeTurn of the tutorial: three in GiveTurn and one before the last lesson.
  EXPECT_EQ(duel.mira.Match().Data().CurrentTurn, 4);
  // The board after the whole script, so a change to any of its moves is likely to need a new
  // drawing.
  const Core::Match3::Board last = Core::Match3::DrawBoard({
      "OY|PRGOG",
      "OBGOGPRB",
      "YPGYGYYP",
      "GROROPOY",
      "OYGBRGOG",
      "ROPPOORB",
      "YPOYBGYP",
      "GRBRPGRB",
  });
  EXPECT_EQ(duel.mira.Match().Board().Tiles(), last.Tiles());
  EXPECT_TRUE(FirstTimeConfig::IsTutorialComplete());
  EXPECT_THAT(requests, testing::IsEmpty());
}

TEST(TutorialTest, TakesNoOtherMoveThanTheOneItShows) {
  FirstDuel duel;
  for (const Gesture& right : Way) {
    duel.WaitForLesson();
    // A guided move counts after about 0.4 seconds and a tap to continue after about 1.65. So from
    // now on a wrong move would be taken if the board allowed it.
    duel.Run(0.45s);
    std::vector<Gesture> wrong{ScoreBooster, Attack, {.part = "You/Defence"}, {.part = "Timer"}};
    for (const int tile : MatchGrid.AllTiles()) {
      wrong.push_back(Tap(tile));
      // Each pair of neighbours comes up once, to the right or upwards: 64 taps, 56 and 56 swipes
      // and the four parts make 180 gestures.
      if (tile % 8 < 7) wrong.push_back(Swipe(tile, tile + 1));
      if (tile / 8 < 7) wrong.push_back(Swipe(tile, tile + 8));
    }
    // 25 gestures of 0.03 seconds end 1.2 seconds after the lesson began, still before a tap would
    // count.
    if (right == Continue) wrong.resize(25);  // after a while, any touch counts
    const std::string before = duel.State();
    for (const Gesture& gesture : wrong) {
      // The swap counts in either direction, since the board is only given the set of the two
      // tiles.
      if (gesture == right || gesture == Swipe(right.to, right.from)) continue;
      // Any tile of the column is right here. Parts of the screen are still tried: their tiles are
      // -1, and -1 % 8 is -1, not 6.
      if (right == Tap(38) && gesture.from == gesture.to && gesture.from % 8 == 6) continue;
      duel.Do(gesture);
      ASSERT_EQ(duel.State(), before) << gesture.part << gesture.from << " " << gesture.to;
    }
    duel.Follow(right);
  }
  EXPECT_EQ(duel.mira.Scene(), "GameEndScene");
}

/// Some players learn from pages with the rules instead. The table behind them lies still.
TEST(TutorialTest, NobodySpeaksInADuelWithoutAScript) {
  FirstDuel duel;
  // The fixture has already entered the scene with the script, so the session is changed and the
  // scene entered again.
  Data::GameManager::Current().SetSessionAsSoftTutorial({.UserId = 101, .Name = "Mira"});
  duel.mira.ChangeScene("GameScene");
  const auto board = [&] { return duel.mira.Match().Board().ToString(); };
  const std::string before = board();
  // Longer than the 30 seconds of a turn, so a clock that ran would have run out by now.
  duel.Run(40s);
  EXPECT_FALSE(duel.stage.Root().Child("Lesson"));
  EXPECT_EQ(board(), before);
  EXPECT_EQ(duel.mira.Scene(), "GameScene");
}

/// A turn has 30 seconds, but not here.
TEST(TutorialTest, NobodyHasToHurry) {
  FirstDuel duel;
  for (const Gesture& gesture : Way) {
    duel.WaitForLesson();
    if (gesture != Continue) {
      // One second more than a turn has. The hand must still be there, either of the two,
      // depending on the tile.
      duel.Run(31s);
      EXPECT_TRUE(duel.mira.Sees("Lesson/Hand") || duel.mira.Sees("Lesson/HandFromAbove"))
          << duel.mira.Reads("Words");
    }
    duel.Follow(gesture);
  }
  EXPECT_EQ(duel.mira.Scene(), "GameEndScene");
}

/// The player leaves at any frame around the beginning of the next lesson.
TEST(TutorialTest, CanBeLeftAsTheNextLessonBegins) {
  for (int frames = 0; frames < 16; ++frames) {
    SCOPED_TRACE(frames);
    FirstDuel duel;
    duel.Follow(Continue);
    duel.Run(frames * Testing::SteppedLoop::FrameTime);
    duel.Skip();
    EXPECT_EQ(duel.mira.Scene(), "LobbyScene");
  }
}

/// The table stays for some frames while the next scene is being loaded.
TEST(TutorialTest, WhoHasFinishedCannotLeaveAnyMore) {
  FirstDuel duel;
  for (const Gesture& gesture : std::span(Way).first(Way.size() - 1)) duel.Follow(gesture);
  duel.WaitForLesson();
  duel.Run(1.5s);
  // The first tap ends the last lesson. Five frames later, the exit button must no longer react.
  for (const char* button : {"TapToContinue", "Exit"}) {
    duel.mira.Tap(button);
    for (int frame = 0; frame < 5; ++frame) duel.main.Frame();
  }
  duel.Run(1s);
  EXPECT_EQ(duel.mira.Scene(), "GameEndScene");
  EXPECT_TRUE(duel.mira.Match().HasWon());
}

/// The player leaves with the button, or because the game has to sign in again.
TEST(TutorialTest, CanBeLeftAtAnyMomentAndIsGone) {
  for (std::size_t steps = 0; steps < Way.size(); ++steps) {
    SCOPED_TRACE("after " + std::to_string(steps) + " steps");
    FirstDuel duel;
    for (std::size_t step = 0; step < steps; ++step) duel.Follow(Way[step]);
    duel.Run(std::chrono::milliseconds(duel.dice.Roll(2000)));
    // Runs 0, 3, 6 and so on change the scene directly. That doesn't go through Leave, so the
    // tutorial isn't marked as complete and would be due again.
    if (steps % 3 == 0) {
      duel.mira.ChangeScene("LobbyScene");
      duel.Run(1s);
    } else {
      duel.Skip();
    }
    EXPECT_EQ(FirstTimeConfig::IsTutorialComplete(), steps % 3 != 0);
    ASSERT_EQ(duel.mira.Scene(), "LobbyScene");

    // An ordinary duel follows, to show that nothing of the script is left: the scores begin at
    // zero, and both players end with the same board.
    duel.mira.SetWatching(false);
    duel.PlayUntil("GameScene");
    const Data::GameManager& next = duel.mira.Match();
    EXPECT_FALSE(next.InTutorial());
    EXPECT_EQ(next.Data().Scores, (Data::GameData::PerPlayer<int>{}));
    EXPECT_TRUE(duel.mira.Sees("MenuButton"));
    duel.PlayUntil("GameEndScene");
    EXPECT_EQ(next.Board().ToString(), duel.elodie.Match().Board().ToString());
    EXPECT_EQ(next.Data().Scores, duel.elodie.Match().Data().Scores);
  }
}

}  // namespace
}  // namespace Glintara::Tutorial
