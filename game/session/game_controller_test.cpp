/*
 * Plays whole matches and looks at them as a player would: by what is on the screen, what is heard
 * and what both sides hold in the end. A `WatchedMatch` brings together Mira, whose screen is
 * tested, her rival Elodie or a bot, and a backend that takes text commands. Time passes only when
 * a test steps it, by `Frame`, `Run` or `PlayUntil`, so waits are exact. Most tests step to the
 * situation they need, act through taps, the flow or the backend, step again and compare. With
 * `SetWatching(true)` Mira makes no moves of her own.
 */
#include "game/session/game_controller.h"

#include <deque>
#include <gmock/gmock.h>

#include "engine/stage/touch/tap.h"
#include "game/duel/offline_matches.h"
#include "game/match3/tiles/board_drawing.h"
#include "game/session/single_play_setup.h"
#include "game/session/watched_match_fixture.h"
#include "game/shell/sounds/audio_system.h"
#include "game/systems/unseen_end.h"
#include "testing/allocations.h"
#include "testing/console_texts.h"

namespace Glintara::Views::Game {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using testing::AllOf;
using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsSupersetOf;
using testing::Not;

TEST(GameControllerTest, WhoSeesAMatchHasTheSameOneAsTheRival) {
  for (const int seed : {1, 2, 3, 4}) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    const Testing::ConsoleTexts messages;
    WatchedMatch match(seed);
    match.PlayUntil("GameEndScene");
    EXPECT_THAT(messages, Each(Not(HasSubstr("There is no picture"))));
    const Data::GameManager& seen = match.mira.Match();
    const Data::GameManager& other = match.elodie.Match();
    EXPECT_EQ(seen.Board().ToString(), other.Board().ToString());
    EXPECT_EQ(seen.Data().Scores, other.Data().Scores);
    // One side has won and the other has not, so a match that both win or both lose fails here.
    EXPECT_NE(seen.HasWon(), other.HasWon());
    // The client has opened three scenes: lobby, match and result. None had to be loaded anew.
    EXPECT_EQ(match.mira.Scenes(), 3);
    EXPECT_EQ(match.elodie.Scenes(), 3);
  }
}

/// Faults make the screen open anew, whatever moves on it at that moment.
TEST(GameControllerTest, LeadsThroughAMatchWithFaults) {
  for (const int seed : {1, 2, 3}) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    WatchedMatch match(seed);
    match.PlayUntil("GameScene");
    for (int frame = 0; match.mira.Scene() == "GameScene"; ++frame) {
      // A match that hangs after a fault would never leave the loop, so the number of frames is
      // bounded.
      ASSERT_LT(frame, 30'000);
      match.Frame();
      if (match.dice.OneIn(1000)) match.stage.Resume();  // as if the player had been in another app
      if (!match.dice.OneIn(200)) continue;
      match.backend.Steer(match.dice.Pick({"cut 101", "cut 102", "answer 101 6 9999",
                                           "repeat 101 6", "repeat 101 7", "repeat 101 8"}));
    }
    // Three scenes are a match without faults: lobby, match and result. A fourth shows that the
    // screen was opened anew at least once, so the faults did have an effect.
    EXPECT_GT(match.mira.Scenes(), 3);
  }
}

TEST(GameControllerTest, AMoveCountsAtOnceAndItsPointsAreSeenWhenTheyArrive) {
  WatchedMatch match(1);
  match.PlayUntil("GameScene");
  // This is a reference to the live data, so the loop below sees the score change as soon as the
  // move counts. The label still reads 0 at that moment, as the points are on their way.
  const Data::GameData& duel = match.mira.Match().Data();
  while (duel.MyScore() == 0) match.Frame();
  EXPECT_EQ(match.mira.Reads("You/Score"), "0");
  // She makes no further moves, so the score rests while the last points arrive and the label can
  // catch up with it.
  match.mira.SetWatching(true);
  match.Run(5s);
  EXPECT_EQ(match.mira.Reads("You/Score"), std::to_string(duel.MyScore()));
}

TEST(GameControllerTest, MovesThatCanNotHaveHappenedChangeNothing) {
  WatchedMatch match(1);
  match.PlayUntil("GameScene");
  match.Run(5s);
  const Data::GameManager& duel = match.mira.Match();
  const std::string board = duel.Board().ToString();
  // This has to be a copy. `duel` is a reference to the live match, and a reference here would
  // compare the data with itself.
  const Data::GameData before = duel.Data();
  for (const auto& log : std::vector<std::vector<int>>{
           {5, 1}, {5, 1, 64, 255}, {1, 60, 2, 255}, {10, 255, 10, 255}}) {
    EXPECT_TRUE(match.mira.Screen().Get<GameController>()->Flow().PlayOut(log).Error());
  }
  // Compared once after all the logs, on purpose: a log that is refused halfway must not leave the
  // moves before its error on the board either.
  EXPECT_EQ(duel.Board().ToString(), board);
  EXPECT_EQ(duel.Data().Scores, before.Scores);
  EXPECT_EQ(duel.Data().RemainingMoves, before.RemainingMoves);
}

TEST(GameControllerTest, AMoveThatCanNotBeShownLoadsTheMatchAnew) {
  WatchedMatch match(1);
  match.PlayUntil("GameScene");
  match.Frame();
  auto& board = *match.mira.Screen().Child("Board")->Get<BoardAnimationController>();
  // The model keeps its stones and just their pictures go, so the next move is valid but can't be
  // shown. The match goes on from a new screen: four scenes instead of three, and the scores still
  // agree with Elodie's.
  for (const int tile : Core::Match3::MatchGrid.AllTiles())
    board.Registry().RemoveItemByIndex(tile);
  match.PlayUntil("GameEndScene");
  EXPECT_EQ(match.mira.Scenes(), 4);
  EXPECT_EQ(match.mira.Match().Data().Scores, match.elodie.Match().Data().Scores);
}

TEST(GameControllerTest, ATurnIsAnnouncedInThePlayersColor) {
  WatchedMatch match(1);
  match.PlayUntil("GameScene");
  const auto color = [&match](bool is_mine) {
    while (match.mira.Match().IsMyTurn() != is_mine || !match.mira.Sees("Banner")) match.Frame();
    match.Run(0.5s);
    // Watched for one frame, so that there is a fresh picture to capture.
    match.drawing.SetWatched(true);
    match.Frame();
    match.drawing.SetWatched(false);
    const Bitmap seen = match.screen.Capture();
    // Goes from the banner's own space to the world and then to pixels. The point lies 370 units
    // left of the banner's middle, where its ground shows and no letters do.
    const Vector2 beside_the_words = Camera::MainView().ToPixels(match.screen.Size()) *
                                     match.mira.Screen().Child("Banner/Banner")->ToWorld() *
                                     Vector2{-370, 0};
    return seen.Row(
        static_cast<int>(beside_the_words.y))[static_cast<std::size_t>(beside_the_words.x)];
  };
  // C++ does not say which of the two calls runs first. Either order works, as each call waits for
  // the turn that it needs.
  EXPECT_NE(color(true), color(false));
}

TEST(GameControllerTest, ShowsEachRoundAndATieBreakOnlyWhenThereIsOne) {
  for (const int seed : {1, 2}) {
    WatchedMatch match(seed);
    match.PlayUntil("GameScene");
    bool is_sign_seen = false;
    std::string rounds;
    while (match.mira.Scene() == "GameScene") {
      // The frame is taken apart here: the loop runs, the signs are read, and then both players
      // act.
      match.main.Frame(0.05s);
      for (const Object* sign : match.mira.Screen().Child("Rounds/Row")->Children()) {
        const std::string& number = sign->Child("Number")->Get<Text>()->GetText();
        // A number is added when it differs from the last one. The end result "12345" therefore
        // also proves that one number shows at a time and none comes back: old and new signs side
        // by side would give something like "121212".
        if (!rounds.ends_with(number)) rounds += number;
      }
      is_sign_seen |= match.mira.Sees("Rounds/TieBreaker");
      match.elodie.Update();
      match.mira.Update();
    }
    // Five rounds of two turns make ten. Turn 11 comes only with a tie break, so the sign must
    // have been seen exactly then.
    EXPECT_EQ(is_sign_seen, match.mira.Match().Data().CurrentTurn > 10);
    EXPECT_EQ(rounds, "12345");
  }
}

TEST(GameControllerTest, TellsTelemetryOfEachTurnAndWhatItBrought) {
  WatchedMatch match(2);
  match.PlayBotUntil("GameEndScene");

  std::vector<std::string> counters;
  int score = 0;
  for (const auto& event : match.mira.Telemetry().events) {
    counters.push_back(event.Counter);
    if (event.Counter == "round_end") score += std::stoi(event.Family);  // the score of the round
  }
  // With two players, a match that ends in turn 10 has five rounds, so five "round_end" events are
  // expected after the three from the start. The vectors are compared whole, so their order counts
  // too.
  const int rounds = match.mira.Match().Data().CurrentTurn / Data::GameData::PlayerCount;
  std::vector<std::string> expected(static_cast<std::size_t>(rounds), "round_end");
  expected.insert(expected.begin(),
                  {"game_start", "attack_booster_inventory", "score_booster_inventory"});
  EXPECT_EQ(counters, expected);
  EXPECT_EQ(score, match.mira.Match().Data().MyScore());
}

/// `MATCHES=20 build/release/game_session_test --gtest_filter=*Idle*` watches more of them.
TEST(GameControllerTest, ABotsTurnsHaveNoIdleSeconds) {
  const char* const matches = std::getenv("MATCHES");
  int attacks = 0;
  constexpr int First = 6;  // in this match, the time runs out while the bot thinks
  for (int seed = First; seed < First + (matches ? std::atoi(matches) : 2); ++seed) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    WatchedMatch match(seed);
    match.PlayBotUntil("GameScene");
    match.Frame();
    Seconds last_event = match.main.clock.RealTime();
    bool was_attack = false;
    bool was_time_up = false;
    while (match.mira.Scene() == "GameScene") {
      const Data::GameManager& duel = match.mira.Match();
      const auto& board = *match.mira.Screen().Child("Board")->Get<BoardAnimationController>();
      const Seconds now = match.main.clock.RealTime();
      const bool is_attack = duel.Data().IsAttackTurnStarted && !duel.IsMyTurn();
      const bool is_time_up = match.mira.Screen().Get<GameController>()->Flow().Time().IsTimeUp();
      // Each of these restarts the wait. `std::exchange` stands last and is skipped when something
      // before it is true, so `was_time_up` changes in quiet frames only. If the time runs out
      // during an animation, the change is noticed in the first quiet frame after it, and the bot
      // gets its full allowance from there.
      if (duel.IsMyTurn() || board.IsAnimating() || match.mira.Sees("Banner") ||
          std::exchange(was_time_up, is_time_up) != is_time_up) {
        last_event = now;
      }
      // The condition covers both cases: in an attack or when the time is up, 0.3 s may pass
      // without anything to see, otherwise 3.5 s.
      ASSERT_LE(now - last_event, is_attack || is_time_up ? 0.3s : 3.5s);
      // Counts beginnings of attacks, not frames: for the frames no, yes, yes, no, yes it adds 0,
      // 1, 0, 0, 1. The exchange is skipped when there is no attack, so the next line is needed to
      // set `was_attack` back to false.
      attacks += is_attack && !std::exchange(was_attack, is_attack);
      was_attack = is_attack;
      match.Frame(Testing::SteppedLoop::FrameTime);
    }
  }
  // Without an attack the strict limit would not have been tried out, and the test would pass
  // without having shown anything about it.
  EXPECT_GT(attacks, 0);
}

TEST(GameControllerTest, WhoLeavesInABotsTurnIsOnTheWayAtOnce) {
  WatchedMatch match(1);
  match.PlayBotUntil("GameScene");
  while (match.mira.Match().IsMyTurn()) match.Frame();
  match.Run(3s);
  match.mira.Screen().Get<GameController>()->Flow().Leave();
  match.Run(1.1s);  // the board plays its last animation
  EXPECT_EQ(match.mira.Scene(), "GameEndScene");
  EXPECT_FALSE(match.mira.Match().HasWon());
}

TEST(GameControllerTest, AnAttackCanBeSkippedUntilItIsUsed) {
  WatchedMatch match(1);
  match.PlayBotUntil("GameScene");
  const auto is_attack = [&] {
    return match.mira.Match().IsMyTurn() && match.mira.Match().Data().IsAttackTurnStarted;
  };
  while (!is_attack()) match.Frame();
  match.mira.SetWatching(true);
  match.Run(2.2s);
  ASSERT_TRUE(match.mira.Sees("Skip"));
  EXPECT_EQ(match.mira.Reads("Timer/Seconds"), "13");
  match.mira.Tap("You/Attack");
  // A swipe that ends on the tile where it began is a tap: it aims the booster at tile 20.
  match.mira.Swipe(20, 20);
  while (is_attack()) {
    match.main.Frame();
    // Both may be true by themselves. Together they would offer to skip an attack that is already
    // being played, so no frame until the end of the attack may show both.
    EXPECT_FALSE(
        match.mira.Sees("Skip") &&
        match.mira.Screen().Child("Board")->Get<BoardAnimationController>()->IsAnimating());
  }
}

TEST(GameControllerTest, ABoosterThatIsTappedTooEarlyIsTakenUpAndOpensInTime) {
  struct Case {
    std::string booster;
    bool is_during_moves;
  };
  for (const auto& [booster, is_during_moves] :
       {Case{"You/Attack", false}, {"You/Attack", true}, {"You/ScoreBooster", true}}) {
    SCOPED_TRACE(booster);
    WatchedMatch match(1);
    match.PlayBotUntil("GameScene");
    // Finds a moment when the tap comes too early, which differs by case. Before the attack it is
    // while the banner reads "Attack!". During the moves it is while stones still move, though
    // there are moves left and the booster is already full.
    const auto is_early = [&] {
      const Data::PlayerBoosters& mine = match.mira.Boosters().Mine;
      if (!match.mira.Match().IsMyTurn()) return false;
      if (!is_during_moves) {
        return match.mira.Sees("Banner") && match.mira.Reads("Banner/Text") == "Attack!";
      }
      const auto* board = match.mira.Screen().Child("Board")->Get<BoardAnimationController>();
      return board->IsAnimating() && match.mira.Match().HasMoves() &&
             mine.CanUse(booster == "You/Attack" ? mine.Selected().Attack : mine.Selected().Score);
    };
    while (!is_early()) match.Frame();
    match.mira.SetWatching(true);
    match.mira.Tap(booster);
    match.Run(0.2s);
    int frames = 0;
    for (; !match.mira.Sees("Brief"); ++frames) {
      ASSERT_LT(frames, 1000);
      // Until the brief opens, the icon has to stay enlarged in every frame. It tells the player
      // that the tap was taken up, and losing it on the way would look as if the tap had been
      // dropped.
      EXPECT_GT(match.mira.Screen().Child(booster + "/Icon")->Scale().x, 1.2f);
      match.Frame();
    }
    // If the brief were open already, the tap would not have been early and the loop above would
    // have checked nothing.
    EXPECT_GT(frames, 0);
    match.Run(1s);
    EXPECT_GT(match.mira.Screen().Child(booster + "/Light")->Get<Image>()->Alpha(), 0.9f);
  }
}

TEST(GameControllerTest, WhoDoesNotSeeTheEndReadsOfItLater) {
  WatchedMatch match(1);
  match.PlayUntil("GameScene");
  match.Frame();
  Systems::UnseenEnd::Tell();
  match.Run(1s);
  EXPECT_TRUE(match.popups.CurrentPopup());
}

/// Mira lets her first turn pass. Then both play.
TEST(GameControllerTest, IsHeard) {
  WatchedMatch match(1);
  Sounds sounds;
  Systems::Audio::AudioSystem audio{sounds, match.settings};
  std::vector<std::string> heard;
  Lifetime listening;
  // `listening` is declared after `heard` and `sounds`, so it is destroyed before them and no
  // sound can reach a list that is gone.
  listening += sounds.OnStarted([&](std::string_view name) { heard.emplace_back(name); });
  listening +=
      sounds.OnEnded([&](std::string_view name) { heard.push_back(std::string(name) + " ends"); });

  match.mira.SetWatching(true);
  match.PlayUntil("GameScene");
  while (match.mira.Match().IsMyTurn()) match.Frame();
  match.Run(0.2s);
  // The match is stopped 0.2 s after her turn has passed, so this is the whole list. The warning
  // of the last five seconds has to end before the sound of the turn's end.
  EXPECT_THAT(heard, ElementsAre("board_music", "your_turn", "turn_end_five_sec",
                                 "turn_end_five_sec ends", "turn_end"));

  heard.clear();
  while (!match.mira.Match().IsMyTurn()) match.Frame();
  // The list was cleared after her own turn, so it holds what Elodie's turn brought. Her matches
  // are heard, but the end of her turn is not.
  EXPECT_THAT(heard, AllOf(Contains("correct_match"), Not(Contains("turn_end"))));

  // From Mira's side, `Theirs` are Elodie's boosters. The loop waits until one of them is full.
  const Data::PlayerBoosters& hers = match.mira.Boosters().Theirs;
  while (!hers.CanUse(hers.Selected().Score) && !hers.CanUse(hers.Selected().Attack)) match.Frame();
  match.Run(1s);
  EXPECT_THAT(heard, Not(Contains("booster_ready"))) << "it is Elodie's";

  match.mira.SetWatching(false);
  match.PlayUntil("GameEndScene");
  EXPECT_THAT(heard, IsSupersetOf({"move", "booster_ready", "booster_use", "power_up_create"}));
}

TEST(GameControllerTest, MinesAreHeardOnTheirWay) {
  WatchedMatch match(1);
  const Core::Match3::Board& board = Config::TutorialMatch().Board;
  Core::Match3::BoardCommandsGenerator moves(board, {.ColorWeights = Core::Match3::AllColorsAlike},
                                             match.main.clock, match.main.random);
  SinglePlaySetup setup{.Match{.Board = moves.GetBoardLastState()}};
  // The board was taken from the generator before this move, so the screen starts with the stones
  // as they lay and replays the mine on tile 20 itself.
  setup.Moves = moves.GetPlayData(Core::Match3::EBoosterType::Mine, 20).Moves;
  // This has to stand before the screen is made, as with it the screen has a board and moves to
  // show though no match runs.
  const MakeCurrent current_setup(setup);
  Sounds sounds;
  Systems::Audio::AudioSystem audio{sounds, match.settings};
  std::vector<std::string> heard;
  const Handle listening =
      sounds.OnStarted([&](std::string_view name) { heard.emplace_back(name); });
  Object& screen = Template("GameScene").Make(match.stage.Root());
  match.main.Run(8s);
  // The order is what matters: the propeller sounds while the mines fly, before the bomb.
  EXPECT_THAT(heard, ElementsAre("board_music", "propeller", "booster_use", "bomb"));
  screen.DestroyNow();
}

TEST(GameControllerTest, WhoComesBackFromAnotherAppSeesTheMatchAsItIs) {
  WatchedMatch match(1);
  match.PlayUntil("GameScene");
  match.Run(5s);
  const int scenes = match.mira.Scenes();
  match.stage.Resume();
  match.Run(1s);
  EXPECT_EQ(match.mira.Scenes(), scenes + 1);
}

TEST(GameControllerTest, WhoComesBackWhenTheMatchHasJustEndedReadsAllPoints) {
  WatchedMatch match(1);
  match.PlayUntil("GameScene");
  while (match.elodie.Match().Data().CurrentTurn < 9) match.Frame();
  // Steered before the last turns, so that Elodie reaches the result while Mira's side lags
  // behind. She resumes just then, and the points that she has not seen yet must still reach her.
  match.backend.Steer("delay 101 4000");
  while (match.elodie.Scene() == "GameScene") match.Frame();
  match.stage.Resume();
  match.Run(10s);
  EXPECT_EQ(match.mira.Scene(), "GameEndScene");
  EXPECT_EQ(match.mira.Match().Data().Scores, match.elodie.Match().Data().Scores);
}

TEST(GameControllerTest, WhoComesBackAfterTheRivalHasLeftIsOfferedNoRematch) {
  WatchedMatch match(1);
  match.PlayUntil("GameScene");
  match.Run(5s);
  // The delay must come first. The news that Elodie has left is then still on its way when Mira
  // comes back.
  match.backend.Steer("delay 101 500");
  match.elodie.Leave();
  match.stage.Resume();
  match.Run(5s);
  EXPECT_EQ(match.mira.Scene(), "GameEndScene");
  EXPECT_TRUE(match.mira.Match().DidEnemyLeaveTable());
}

TEST(GameControllerTest, ATurnLastsAsLongWhenTheDevicesClockIsSetRight) {
  WatchedMatch match(1);
  match.PlayUntil("GameScene");
  match.mira.SetWatching(true);
  while (!match.mira.Match().IsMyTurn() || !match.mira.Match().Data().IsTurnStarted) match.Frame();
  const int turn = match.mira.Match().Data().CurrentTurn;
  // If the turn were measured by the device's clock, a jump of a minute would end it at once. It
  // is still the same turn 20 s later.
  match.main.clock.SetUtcNow(match.main.clock.UtcNow() + 1min);
  match.Run(20s);
  EXPECT_EQ(match.mira.Match().Data().CurrentTurn, turn);
  // Back again, which would make the turn a minute longer by that clock. It ends all the same
  // within 32 s of its start, 20 s and then 12 s, so neither jump counts.
  match.main.clock.SetUtcNow(match.main.clock.UtcNow() - 1min);
  match.Run(12s);
  EXPECT_EQ(match.mira.Match().Data().CurrentTurn, turn + 1);
}

TEST(GameControllerTest, WhoGivesUpJustAfterTheRivalReadsAllPoints) {
  WatchedMatch match(1);
  match.PlayUntil("GameScene");
  const Data::GameData& seen = match.mira.Match().Data();
  const Data::GameData& other = match.elodie.Match().Data();
  // One of Elodie's moves waits until Mira has seen the last one.
  for (int frames = 0; frames < 3; ++frames) {
    match.Frame();
    // The count starts again whenever both have the same score: -1 becomes 0 at the next step. The
    // loop therefore ends after three frames in a row in which Mira's view differs from Elodie's,
    // which means that a move of Elodie's is still on its way.
    if (seen.TheirScore() == other.MyScore()) frames = -1;
  }
  match.elodie.Leave();
  match.Run(0.1s);
  // Elodie has given up 0.1 s earlier, so both leave almost together and Mira still has to read
  // the points of the move that she had not seen.
  match.mira.Screen().Get<GameController>()->Flow().Leave();
  match.Run(5s);
  EXPECT_EQ(match.mira.Scene(), "GameEndScene");
  EXPECT_EQ(seen.Scores, other.Scores);
}

/// The stones that lie still, as players see them.
Core::Match3::Board RestingStones(BoardAnimationController& board) {
  // Starts from the model, which is ahead of the picture, and takes out each stone that has no
  // picture or is more than 0.1 away from its tile. What is left is what a player can aim at.
  Core::Match3::Board seen = board.Model();
  for (const int tile : Core::Match3::MatchGrid.AllTiles()) {
    const Ref<Item> stone = board.Registry().GetItemByIndex(tile);
    const Vector2 place = board.Grid().GetPositionByIndex(tile);
    if (!stone || (stone->Owner().Position() - place).Length() > 0.1f) seen.RemoveItemAtIndex(tile);
  }
  return seen;
}

/// Mira swipes again 0.2 to 1 s after each move, while stones still fall, and aims at what she has
/// seen 0.25 s before. `MATCHES=40 build/release/game_session_test --gtest_filter=*Quick*` watches
/// more of it.
TEST(GameControllerTest, QuickMovesAreMostlyWhatThePlayerMeant) {
  using namespace Core::Match3;
  const char* const matches = std::getenv("MATCHES");
  int quick = 0;
  int meant = 0;
  int wrong = 0;
  for (int seed = 1; seed <= (matches ? std::atoi(matches) : 8); ++seed) {
    WatchedMatch match(seed);
    match.mira.SetWatching(true);
    match.PlayUntil("GameScene");
    match.Frame();
    auto& board = *match.mira.Screen().Child("Board")->Get<BoardAnimationController>();
    auto& controller = *board.Owner().Get<BoardController>();
    const auto stones_of = [](const PossibleValidMove& move, const Board& on) {
      return std::pair(on.GetItemAtIndex(move.TargetTile), on.GetItemAtIndex(move.EndTile()));
    };
    std::deque<Board> seen;
    MoveFinder finder(MatchGrid);
    PossibleValidMove move;
    std::pair<EItemType, EItemType> aimed_at;
    bool is_quick = false;
    Seconds next{0};
    const Handle playing = controller.OnPlayed([&](const PlayData& play) {
      // Compares the stones under the swipe now with those that she aimed at. The same two tiles
      // may hold others by now, as stones have fallen since. Quick swipes without a valid play
      // count neither as meant nor as wrong.
      const bool is_meant = stones_of(move, board.Model()) == aimed_at;
      if (is_quick && play.IsValid) ++(is_meant ? meant : wrong);
      // A roll of 300 gives 0.5 s until the next swipe.
      next = match.main.clock.RealTime() + 0.001s * (200 + match.dice.Roll(800));
    });
    while (match.mira.Scene() == "GameScene") {
      match.Frame(Testing::SteppedLoop::FrameTime);
      seen.push_back(RestingStones(board));
      // Keeps 15 boards, so the front one is 14 frames older than the newest. That is the player's
      // reaction time.
      if (seen.size() > 15) seen.pop_front();
      const Data::GameData& duel = match.mira.Match().Data();
      const bool is_on_turn = match.mira.Match().IsMyTurn() && match.mira.Match().HasMoves() &&
                              duel.IsTurnStarted && !duel.IsAttackTurnStarted;
      if (!is_on_turn || match.main.clock.RealTime() < next) continue;
      const auto& moves = finder.FindValidMoves(seen.front());
      if (moves.empty()) continue;
      move = moves[static_cast<std::size_t>(match.dice.Roll(std::ssize(moves)))];
      aimed_at = stones_of(move, seen.front());
      if (move.EndTile() == move.TargetTile) continue;  // a tap
      // Has to be read before the swipe, which may itself make the board busy. A swipe is quick
      // when the board does not rest yet.
      is_quick = !controller.IsInteractable();
      quick += is_quick;
      // Set before the swipe, as a play that it starts sets `next` to an earlier time. If no play
      // follows, she tries again after 3 s.
      next = match.main.clock.RealTime() + 3s;
      match.mira.Swipe(move.TargetTile, move.EndTile());
    }
  }
  // Of 1,383 in 200 matches, 992 were. These few may fall less well.
  EXPECT_GE(meant, quick * 0.6);
  // Of 100 quick swipes, at least 60 must move the stones that were meant and at most 2 may move
  // others. The rest may come to nothing, which annoys a player less than a wrong move.
  EXPECT_LE(wrong, quick * 0.02);
}

TEST(GameControllerTest, TellsHowLongTheRivalMayBeAway) {
  WatchedMatch match(1);
  match.PlayUntil("GameScene");
  while (match.mira.Match().IsMyTurn()) match.Frame();
  match.Run(5s);
  EXPECT_FALSE(match.mira.Sees("RivalAway"));

  match.backend.Steer("cut 102");
  match.elodie.GoToBackground();
  match.Run(3.5s);
  EXPECT_TRUE(match.mira.Sees("RivalAway"));
  EXPECT_EQ(match.mira.Reads("RivalAway/Time"), "Back in 27 seconds, or you win!");
  match.elodie.ComeBack();
  match.Run(2s);
  EXPECT_FALSE(match.mira.Sees("RivalAway"));
  // The score before her next turn. It has to grow after that, which shows that the board takes
  // moves again once the rival is back.
  const int score = match.mira.Match().Data().MyScore();
  while (!match.mira.Match().IsMyTurn()) match.Frame();
  match.Run(15s);
  EXPECT_GT(match.mira.Match().Data().MyScore(), score) << "the board answers again";

  match.backend.Steer("cut 102");
  match.elodie.GoToBackground();
  // The empty first entry lets `back()` work from the start. After it, a text is added only when
  // it changes, however many frames it stays.
  std::vector<std::string> words{""};
  while (match.mira.Scene() == "GameScene") {
    if (words.back() != match.mira.Reads("RivalAway/Time")) {
      words.push_back(match.mira.Reads("RivalAway/Time"));
    }
    match.Frame();
  }
  // Keeps the last three texts, the end of the countdown.
  words.erase(words.begin(), words.end() - 3);
  EXPECT_THAT(words, ElementsAre("Back in 2 seconds, or you win!", "Back in 1 second, or you win!",
                                 "Back in 0 second, or you win!"));
  EXPECT_TRUE(match.mira.Match().HasWon());
}

TEST(GameControllerTest, ShowsNewPlayersAMoveWhenTheyMakeNone) {
  WatchedMatch match(1, 0);
  match.mira.SetWatching(true);
  match.PlayUntil("GameScene");
  match.Run(6s);
  EXPECT_FALSE(match.mira.Sees("Advice"));
  match.Run(4s);
  EXPECT_TRUE(match.mira.Sees("Advice"));
  const Object& words = *match.mira.Screen().Child("Advice/Text");
  // Compares addresses: what is touched at the middle of the words must be another object than the
  // words.
  EXPECT_NE(&match.drawing.TouchedAt(PixelOf(words.Position()))->Owner(), &words)
      << "a move can begin under the words";
  match.mira.Tap("Timer");
  match.Frame();
  EXPECT_FALSE(match.mira.Sees("Advice"));

  match.mira.Tap("MenuButton");
  match.Run(7s);
  EXPECT_FALSE(match.mira.Sees("Advice"));
  match.mira.Tap("Menu/Leave");
  match.Run(7s);
  EXPECT_TRUE(match.popups.CurrentPopup());
  EXPECT_FALSE(match.mira.Sees("Advice"));  // the player is asked something else
}

TEST(GameControllerTest, ShowsNewPlayersTheBestMove) {
  WatchedMatch match(1, 0);
  const Core::Match3::Board board = Core::Match3::DrawBoard({
      "PYRGRPYP",
      "RBOBYGBO",
      "YGRROYPR",  // its G completes a square below
      "OYGPBRPB",
      "OGGPPOBY",
      "PRYOYGYP",
      "OOPRORBR",
      "YGGPYPRY",
  });
  Core::Match3::BoardCommandsGenerator moves(board, {.ColorWeights = Core::Match3::AllColorsAlike},
                                             match.main.clock, match.main.random);
  SinglePlaySetup setup{.Match{.Board = moves.GetBoardLastState()}};
  const MakeCurrent current_setup(setup);
  Object& screen = Template("GameScene").Make(match.stage.Root());
  match.main.Run(8s);
  const auto& tiles = screen.Child("Advice/Tiles")->Children();
  // The G in the second column of the third row moves down one tile. It completes the square in
  // the second and third columns of the two rows below. Four tiles of the square and the one where
  // the G starts make five.
  EXPECT_EQ(tiles.size(), 5) << "the square, and its last stone";
  for (const Object* tile : tiles) {
    // The count includes the tile itself, so 1 means that no two tiles lie on the same place.
    EXPECT_EQ(std::ranges::count(tiles, tile->Position(), &Object::Position), 1);
  }
  screen.DestroyNow();
}

TEST(GameControllerTest, AllocatesNothingWhileNothingHappens) {
  WatchedMatch match(1);
  match.mira.SetWatching(true);
  match.PlayUntil("GameScene");
  match.Run(8s);
  const std::size_t before = Testing::Allocations();
  // Steps the loop alone, without updating the players, so that their work is not counted as the
  // screen's. The 8 s before it let the opening of the match come to rest.
  for (int i = 0; i < 100; ++i) match.main.Frame();
  EXPECT_EQ(Testing::Allocations(), before);
}

TEST(GameControllerTest, FillsPhonesOfAnyShapeButForTheirNotches) {
  struct Phone {
    int width;
    int height;
    float notch;  // pixels that it covers
    float bar;    // pixels for the gestures of the system, below
  };
  WatchedMatch match(1);
  match.mira.SetWatching(true);
  match.PlayUntil("GameScene");
  match.Run(3s);
  for (const Phone& phone :
       {Phone{1080, 1920, 0, 0}, Phone{1440, 1920, 0, 0}, Phone{1125, 2436, 132, 102},
        Phone{1179, 2556, 177, 102}, Phone{1080, 2400, 118, 72}, Phone{1080, 2520, 118, 72}}) {
    SCOPED_TRACE(std::to_string(phone.width) + " x " + std::to_string(phone.height));
    SDL_SetWindowSize(SDL_RenderGetWindow(&match.screen.Renderer()), phone.width, phone.height);
    match.Frame();
    const Vector2 size = match.screen.Size();
    ASSERT_EQ(size.y, phone.height);
    const Affine to_pixels = Camera::MainView().ToPixels(size);
    float end = phone.notch;
    // Holds `end` by reference, so each part is measured from the lower edge of the one before it.
    // The gap may not be negative, which would be an overlap, nor more than 8% of the height:
    // about 153 pixels of 1920.
    const auto expect_some_room_before = [&](float begin) {
      EXPECT_GE(begin, end);
      EXPECT_LE(begin, end + 0.08f * size.y);
    };
    for (const char* part : {"Rival", "Timer", "Board/Touch", "You/Avatar", "You/Attack"}) {
      SCOPED_TRACE(part);
      const Object& object = *match.mira.Screen().Child(part);
      const Affine place = to_pixels * object.ToWorld();
      // In the world y grows upwards and in pixels downwards, so `Max` gives the upper edge and
      // `Min` the lower one. The parts are listed from top to bottom for the same reason.
      expect_some_room_before((place * object.Area().Max()).y);
      end = (place * object.Area().Min()).y;
    }
    expect_some_room_before(size.y - phone.bar);
    const Object& rounds = *match.mira.Screen().Child("Rounds");
    const Object& board = *match.mira.Screen().Child("Board/Touch");
    EXPECT_LT((to_pixels * rounds.ToWorld() * rounds.Area().Min()).y,
              (to_pixels * board.ToWorld() * board.Area().Max()).y)
        << "they lie above the board";
  }
}

TEST(GameControllerTest, HearsNothingOfADuelThatWasLeftWhoeverStillHoldsIt) {
  WatchedMatch match(1);
  match.PlayUntil("GameScene");
  match.mira.SetWatching(true);
  match.Run(1s);
  const auto& left = *match.mira.Screen().Get<GameController>();
  // The hold keeps the controller in memory after its object is destroyed, as a routine would. Its
  // match must go nevertheless, or it would still hear of the cut connection. `left` may not be
  // used after the hold is given back.
  left.HoldForRoutine();
  left.Owner().DestroyNow();
  const Testing::ConsoleTexts messages;
  match.backend.Steer("cut 101");
  match.Run(1s);
  EXPECT_THAT(messages, Each(Not(HasSubstr("destroyed"))));
  left.LetGoOfRoutine();
}

TEST(GameControllerTest, HasAMenu) {
  WatchedMatch match(1);
  match.mira.SetWatching(true);
  match.PlayUntil("GameScene");
  match.Run(3s);
  match.mira.Tap("MenuButton");
  match.Run(0.15s);
  match.mira.Tap("MenuButton");
  match.Run(0.1s);
  // The second tap came 0.15 s after the first and must not have closed the menu again.
  ASSERT_TRUE(match.mira.Sees("Menu")) << "after a double tap";
  match.mira.Tap("Menu/Music");  // it still swings, and others are on their way
  match.Run(0.1s);
  EXPECT_FALSE(match.settings.IsEnabled(Data::UserConfigType::Music));
  match.mira.Tap("Menu/Music");  // a second tap so soon doesn't count
  match.Run(0.1s);
  match.mira.Tap("Menu/Sound");
  match.Run(1s);
  // Still off: had the second tap on Music counted, it would be on again.
  EXPECT_FALSE(match.settings.IsEnabled(Data::UserConfigType::Music));
  EXPECT_FALSE(match.settings.IsEnabled(Data::UserConfigType::Sound));
  EXPECT_TRUE(match.settings.IsEnabled(Data::UserConfigType::Vibration));
  match.mira.Tap("Timer");
  match.Run(0.1s);
  // Compare this with the end of the test: 0.1 s after a tap elsewhere, the button opens the menu
  // again, while 0.15 s after a tap on Close it does not, as that is the second half of a double
  // tap.
  match.mira.Tap("MenuButton");  // while the menu still fades
  match.Run(1s);
  EXPECT_TRUE(match.mira.Sees("Menu"));
  match.mira.Tap("Menu/Close");
  match.Run(0.15s);
  match.mira.Tap("MenuButton");
  match.Run(0.5s);
  EXPECT_FALSE(match.mira.Sees("Menu")) << "after a double tap";
}

}  // namespace
}  // namespace Glintara::Views::Game
