/*
 * Checks which touches on the board become plays. The tests prepare a match, hand it to the
 * controller and send touches at the pixels of tiles, while a listener writes every play into
 * `seen`. Nothing replays a play here, so the board stays as drawn, and a test that wants a
 * further move calls `SetTurn` itself.
 */
#include "game/board/view/board_controller.h"

#include <functional>
#include <gmock/gmock.h>
#include <string>
#include <utility>
#include <vector>

#include "engine/stage/touch/tap.h"
#include "game/board/view/board_fixture.h"
#include "game/match3/moves/booster_type.h"
#include "game/match3/moves/moves_fixture.h"

namespace Glintara::Views::Game {
namespace {

using namespace Engine;
using namespace Core::Match3;
using testing::ElementsAre;
using testing::IsEmpty;

// Listed first in `Players`, so a `TurnPosition` of 0 is our turn and 1 the rival's.
constexpr std::int64_t Me = 9;

class BoardControllerTest : public Testing::BoardTest {
 protected:
  BoardControllerTest() {
    // Only the first line of the description is kept, so a play has to describe at least one move.
    // The ending lets a test tell a tap from a swipe.
    plays += controller.OnPlayed([this](const PlayData& play) {
      seen.push_back(Describe(play.Moves).front() + (play.HasTap ? " by a tap" : ""));
    });
  }

  /// It is our turn, with one move left.
  static Network::Socket::Response::ReconnectData Match() {
    // Tiles count from the left of the last row drawn here, eight to a row. The two `o` are
    // therefore 12 and 13, both bombs, and the tiles above them, 20 and 21, hold O and R.
    const Board board = DrawBoard({
        "RGBYPORG",
        "GBYPORGB",
        "RGBYPORG",
        "GBYPORGB",
        "RGBYPORG",
        "GBYPORGB",
        "RGBYooRG",
        "PBYPORGB",
    });
    std::vector<int> tiles;
    BoardState(board).AppendSerialized(tiles);
    return {.Board = tiles,
            .TurnPosition = 0,
            .TotalTurnCount = 8,
            .MovesPerTurn = 2,
            .RemainingMoveCount = 1,
            .Players = {{{.UserId = Me, .Name = "Me"}, {.UserId = 7, .Name = "You"}}},
            .IsTurnStarted = true,
            .Scores = {{0, 0}},
            .ScoreMultiplier = 10,
            .SelectedBoosters = {{{EBoosterType::Ice, EBoosterType::Hammer, EBoosterType::Shield},
                                  {EBoosterType::Ice, EBoosterType::Hammer, EBoosterType::Shield}}},
            .BoosterFillCounts = {{{0, 0, 0}, {0, 0, 0}}},
            .TurnTime = 30,
            .AttackTurnTime = 15,
            .RemainingTurnTime = 20,
            .ActivationCosts = {{{3, 3, 4}, {3, 3, 4}}}};
  }

  // An assertion that fails here leaves only this function, so the test itself would go on. A
  // second call starts over with new data on the same controller.
  void Play(const Network::Socket::Response::ReconnectData& data) {
    ASSERT_TRUE(match.Update(data, Me).IsSuccessful());
    controller.Initialize(match);
    main.Frame();
  }

  Vector2 PixelOf(int tile) const { return Testing::PixelOf(view.Grid().GetPositionByIndex(tile)); }

  // The frames in between let the controller see the finger go down, move and lift one after the
  // other.
  void Swipe(int from, int to) {
    touches.Begin(0, PixelOf(from));
    main.Frame();
    touches.Move(0, PixelOf(to));
    main.Frame();
    touches.End(0, PixelOf(to));
    main.Run(Seconds{0.1});
  }
  void Tap(int tile) { Swipe(tile, tile); }

  Qorvel::Core::Util::Preferences preferences;
  Data::GameManager match{main.clock, preferences};
  BoardController& controller = *board.Get<BoardController>();
  Lifetime plays;
  std::vector<std::string> seen;
};

TEST_F(BoardControllerTest, AFingerSwapsNeighboursAndTapsPowerUps) {
  Play(Match());
  Swipe(12, 13);
  EXPECT_THAT(seen, ElementsAre("12 <> 13"));

  // The swipe has used up the right to move, and this gives it back. The tap on a stone makes no
  // play and leaves that right alone, or the bomb could not go off after it.
  controller.SetTurn();
  Tap(0);  // a stone
  Tap(12);
  EXPECT_THAT(seen, ElementsAre("12 <> 13", testing::AllOf(testing::StartsWith("Bomb 12"),
                                                           testing::EndsWith("by a tap"))));
}

TEST_F(BoardControllerTest, AMoveThatComesTooEarlyWaitsForItsTurn) {
  Play(Match());
  const Object& light = *board.Child("EarlyLight");
  // The first swipe is a play of its own: it brings O to 37, between the O on 29 and the one on
  // 45. Until `SetTurn` the second swipe can only wait, which the light shows. `meanwhile` runs
  // during that wait, and the result is what has been played since.
  const auto play_early = [&](int from, int to, const std::function<void()>& meanwhile) {
    Swipe(36, 37);
    seen.clear();
    Swipe(from, to);
    EXPECT_THAT(seen, IsEmpty()) << "before the turn goes on";
    EXPECT_TRUE(light.IsShown());
    meanwhile();
    // The first call does the waiting move, which takes the turn again. The second frees the
    // controller for the next round, and would reveal a move that is done twice.
    controller.SetTurn();
    controller.SetTurn();
    EXPECT_FALSE(light.IsShown());
    return std::exchange(seen, {});
  };
  EXPECT_THAT(play_early(12, 20, [] {}), ElementsAre("12 <> 20"));
  EXPECT_THAT(play_early(12, 12, [] {}), ElementsAre(testing::StartsWith("Bomb 12")));
  // The finger meant the O on 20. With R there instead, the items remembered with the move no
  // longer match, and it is dropped.
  EXPECT_THAT(play_early(12, 20, [this] { view.Registry().SwapItems(20, 21); }), IsEmpty())
      << "another stone lies there";

  match.SetTurnAsStarted(false);  // the banner fades
  EXPECT_THAT(play_early(12, 20, [this] { match.SetTurnAsStarted(true); }),
              ElementsAre("12 <> 20"));

  board.Child("Texts/Mine")->SetScale(1);
  EXPECT_THAT(play_early(44, 45, [] {}), ElementsAre("44 <> 45")) << "below what a mine says";

  // For what ends a waiting move for good: the light goes out even before `SetTurn`, and nothing
  // is played afterwards. The short run gives the controller frames in which to notice.
  const auto expect_end = [&](const std::function<void()>& meanwhile) {
    EXPECT_THAT(play_early(12, 20,
                           [&] {
                             meanwhile();
                             main.Run(Seconds{0.1});
                             EXPECT_FALSE(light.IsShown());
                           }),
                IsEmpty());
  };
  expect_end([this] { Tap(0); });
  expect_end([this] { controller.SetTimeUp(true); });
  controller.SetTimeUp(false);
  // Nothing takes the popup away again, so this case has to stay the last.
  Object& popup = stage.Root().AddChild("Popup");
  expect_end([&popup] {
    popup.SetSize({20, 20});
    popup.Add<Image>().SetSorting(Sorting{SortingLayer::UI});
  });
}

TEST_F(BoardControllerTest, AStoneGivesWayUnderTheFinger) {
  Play(Match());
  const Object& stone = *view.Registry().GetItemByIndex(12)->Owner().Child("Picture");
  const Vector2 at_rest = stone.Scale();
  touches.Begin(0, PixelOf(12));
  main.Frame();
  EXPECT_LT(stone.Scale().y, at_rest.y);
  touches.End(0, PixelOf(12));
  main.Run(Seconds{0.5});
  EXPECT_EQ(stone.Scale(), at_rest);
}

TEST_F(BoardControllerTest, AFlickWithinAFrameIsASwipe) {
  Play(Match());
  // All three touches arrive before the controller gets a frame, so it never sees the finger on
  // its way.
  touches.Begin(0, PixelOf(12));
  touches.Move(0, PixelOf(13));
  touches.End(0, PixelOf(13));
  main.Run(Seconds{0.1});
  EXPECT_THAT(seen, ElementsAre("12 <> 13"));
}

TEST_F(BoardControllerTest, NothingMovesWhenItIsNotTheTimeForIt) {
  auto data = Match();
  data.IsTurnStarted = false;
  Play(data);
  Swipe(12, 13);
  EXPECT_THAT(seen, IsEmpty()) << "before the turn starts";

  // Starts from fresh data, so that each of these matches differs from a playable one in a single
  // field.
  data = Match();
  data.TurnPosition = 1;
  Play(data);
  Swipe(12, 13);
  EXPECT_THAT(seen, IsEmpty()) << "in the rival's turn";

  data = Match();
  data.RemainingMoveCount = 0;
  Play(data);
  Swipe(12, 13);
  EXPECT_THAT(seen, IsEmpty()) << "without a move left";

  Play(Match());
  controller.SetTimeUp(true);
  Swipe(12, 13);
  controller.SetTimeUp(false);
  view.IncreaseAnimationLock();
  Swipe(12, 13);
  view.DecreaseAnimationLock();
  // This finger is never lifted, so it stays down during the whole swipe of the other.
  touches.Begin(1, {20, 20});
  Swipe(12, 13);
  EXPECT_THAT(seen, IsEmpty()) << "after the time, while the board moves, and with two fingers";
}

TEST_F(BoardControllerTest, AFingerThatCameTooEarlyOrBesideAnotherDoesNothing) {
  Play(Match());
  Tap(0);
  // The finger goes down while the board is locked. That the lock is gone before it moves does not
  // make its swipe count.
  view.IncreaseAnimationLock();
  touches.Begin(0, PixelOf(36));
  main.Frame();
  view.DecreaseAnimationLock();
  touches.Move(0, PixelOf(37));
  main.Frame();
  touches.End(0, PixelOf(37));
  main.Frame();

  touches.Begin(0, PixelOf(12));
  main.Frame();
  // Finger 0 lifts where it began, on a bomb, and finger 1 then swaps 40 and 41, which would line
  // up G on 32, 40 and 48. Either would be a play for a finger alone, so the second finger is what
  // stops both.
  touches.Begin(1, PixelOf(40));
  main.Frame();
  touches.End(0, PixelOf(12));
  main.Run(Seconds{0.1});
  touches.Move(1, PixelOf(41));
  main.Frame();
  touches.End(1, PixelOf(41));
  main.Run(Seconds{0.1});
  EXPECT_THAT(seen, IsEmpty());
}

TEST_F(BoardControllerTest, AnAttackIsAimedWithoutAnyMoveLeft) {
  auto data = Match();
  data.RemainingMoveCount = 0;
  data.IsAttackTurnStarted = true;
  Play(data);
  controller.EnableUseBoosterState(EBoosterType::Mine);
  // Both tiles hold bombs, yet a swipe does nothing here: the booster takes a tap as its target.
  Swipe(12, 13);
  EXPECT_THAT(seen, IsEmpty());
  Tap(20);
  EXPECT_THAT(seen, ElementsAre(testing::StartsWith("Mine 20")));
}

TEST_F(BoardControllerTest, TheTutorialWaitsForItsOwnMoveAlone) {
  match.SetSessionAsTutorial();
  match.SetTurnAsStarted(true);
  controller.Initialize(match);
  int done = 0;
  plays += controller.OnAllowedMoveDoneInTutorial([&] { ++done; });

  // The pair allows its swipe in both directions. A tap on one of the two, or a swipe that leaves
  // the pair, does not count.
  controller.SetAllowedTiles(TileSet::Of(12, 13));
  Tap(12);
  Swipe(12, 20);
  EXPECT_EQ(done, 0);
  Swipe(13, 12);
  EXPECT_EQ(done, 1);

  controller.SetAllowedTiles(TileSet::Of(12));
  Swipe(12, 13);
  EXPECT_EQ(done, 1);
  Tap(12);
  EXPECT_EQ(done, 2);
  // A tutorial move is told to its own listener and does not come as a play.
  EXPECT_THAT(seen, IsEmpty());
}

}  // namespace
}  // namespace Glintara::Views::Game
