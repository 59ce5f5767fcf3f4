/*
 * Runs the animations on a test board, stepping frames by hand through `main`, and looks at the
 * model, the items and the collected stones in between. An animation begins with the call itself,
 * before any frame. Time runs it to its end and returns just what was left, so a test that has
 * already run a part of it adds that part back.
 */
#include "game/board/view/board_animation_controller.h"

#include <set>
#include <string_view>
#include <vector>

#include "engine/stage/graphics/camera.h"
#include "engine/stage/objects/object.h"
#include "game/board/view/board_fixture.h"
#include "game/board/view/falling_items.h"
#include "game/board/view/item_look.h"
#include "testing/allocations.h"

namespace Glintara::Views::Game {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using namespace Core::Match3;

class BoardAnimationControllerTest : public Testing::BoardTest {
 protected:
  BoardAnimationControllerTest() {
    // The last line is tiles 0 to 7 and the one above it 8 to 15: `RRR` is tiles 0 to 2, and `o`
    // is the power-up on tile 9.
    Show({
        "RGBYPORG",
        "GBYPORGB",
        "RGBYPORG",
        "GBYPORGB",
        "RGBYPORG",
        "GBYPORGB",
        "GoBY|ORG",
        "RRRPORG*",
    });
    listening += view.OnStoneCollected([this](Vector2, EItemType) { ++collected; });
  }

  /// How long it takes, to a hundredth of a second.
  Seconds Time(const Task<>& animation) {
    Seconds time{0};
    // After 10 s the loop gives up, so an animation that hangs fails the check below instead of
    // holding up the tests.
    for (; !animation.IsCompleted() && time < 10s; time += 10ms) main.Frame(10ms);
    EXPECT_TRUE(animation.IsDone());
    return time;
  }

  static constexpr double Late = 0.021;  // the most that frames delay the end of an animation
  Lifetime listening;
  int collected = 0;
};

constexpr MatchResult ThreeRed{.PatternType = EMatchPatternType::Horizontal3Match,
                               .Tiles = {0, 1, 2, -1, -1, -1}};

TEST_F(BoardAnimationControllerTest, ThreeStonesBurstTogether) {
  const Task<> match = view.PlayMatchAnimation(ThreeRed);
  main.Run(0.03s);
  EXPECT_EQ(collected, 0);
  main.Run(0.05s);
  EXPECT_EQ(collected, 3);
  // The stones swell for 0.05 s, then the burst has 0.15 s: 0.2 s in all, 0.08 s of which have
  // run.
  EXPECT_NEAR((Time(match) + 0.08s).count(), 0.2, Late);
  EXPECT_EQ(view.Model().GetItemAtIndex(1), EItemType::None);
  ExpectToLieStill();
}

TEST_F(BoardAnimationControllerTest, IceSavesItsStoneAndAMineTakesItForNothing) {
  view.PutObstacle(EObstacleType::Ice, 1);
  view.PutObstacle(EObstacleType::Mine, 2);
  Time(view.PlayMatchAnimation(ThreeRed));
  EXPECT_EQ(collected, 1);
  EXPECT_EQ(view.Model().GetItemAtIndex(1), EItemType::Red);
  EXPECT_EQ(view.Model().GetItemAtIndex(2), EItemType::None);
  EXPECT_FALSE(view.Model().HasAnyObstacles());
  EXPECT_FALSE(view.IsReady());
  // The mine holds the board for 1.5 s from the start of the match. About 0.2 s have passed, so
  // this comes to 1.4 s, and the next run to 1.6 s.
  main.Run(1.2s);
  EXPECT_FALSE(view.IsReady());
  main.Run(0.2s);
  ExpectToLieStill();
}

TEST_F(BoardAnimationControllerTest, AMineGoesOffWithAFlash) {
  view.PutObstacle(EObstacleType::Mine, 1);
  view.PlayMatchAnimation(ThreeRed);
  main.Run(0.1s);
  drawing.SetWatched(true);
  main.Frame(0s);
  const Vector2 place =
      Camera::MainView().ToPixels(screen.Size()) * view.Grid().GetPositionByIndex(1);
  EXPECT_EQ(screen.Capture().Row(static_cast<int>(place.y))[static_cast<std::size_t>(place.x)],
            0xFFFFFFFF);
}

TEST_F(BoardAnimationControllerTest, StonesFallWhileAMineIsStillSpokenOf) {
  const Object& words = *board.Child("Texts/Mine");
  view.PutObstacle(EObstacleType::Mine, 1);
  Time(view.PlayMatchAnimation(ThreeRed));
  const std::vector<BoardCommand> falls{ShiftCommand{.FromTile = 9, .ToTile = 1}};
  // One row takes 0.344 * sqrt(1 / 8), about 0.12 s.
  EXPECT_LT(Time(view.PlayFallAnimation(falls)), 0.3s);
  // About 0.52 s after the mine went off the words are at full size, and a second later, past 1.5
  // s, they are gone.
  main.Run(0.2s);
  EXPECT_EQ(words.Scale().x, 1);
  EXPECT_FALSE(view.IsReady());
  main.Run(1s);
  EXPECT_EQ(words.Scale().x, 0);
  EXPECT_TRUE(view.IsReady());
}

TEST_F(BoardAnimationControllerTest, StonesMergeIntoAPowerUp) {
  const Task<> merge = view.PlayMergeAnimation({.PatternType = EMatchPatternType::SquareMatch,
                                                .SpawnedItem = EItemType::Propeller,
                                                .PivotTile = 1,
                                                .Tiles = {0, 1, 2, 8, -1, -1}});
  // Stones of a merge count at once, before the first frame.
  EXPECT_EQ(collected, 4);
  const Object& power_up = view.Registry().GetItemByIndex(1)->Owner();
  main.Run(0.09s);
  EXPECT_LT(power_up.Scale().x, 0.1f);
  main.Run(0.11s);
  EXPECT_GE(power_up.Scale().x, 1);
  EXPECT_NEAR((Time(merge) + 0.2s).count(), 0.216, Late);
  main.Run(0.3s);
  ExpectToLieStill();
}

TEST_F(BoardAnimationControllerTest, OurSwapsAreTwiceAsFastAsTheRivals) {
  const Object& hand = *board.Child("OpponentHand");
  EXPECT_NEAR(Time(view.PlayValidSwipeAnimation(3, 4)).count(), 0.175, Late);
  const Task<> refused = view.PlayInvalidSwipeAnimation(3, 4);
  // Just short of the turning point at 0.175 s, so each stone is almost on the other's tile.
  main.Run(0.17s);
  for (const auto& [stone, place] : {std::pair{3, 4}, {4, 3}}) {
    const Vector2 now = view.Registry().GetItemByIndex(stone)->Owner().Position();
    EXPECT_NEAR((now - view.Grid().GetPositionByIndex(place)).Length(), 0, 0.1);
  }
  EXPECT_NEAR((Time(refused) + 0.17s).count(), 0.35, Late);
  EXPECT_FALSE(hand.IsActive());
  EXPECT_EQ(view.Model().GetItemAtIndex(3), EItemType::Orange);
  ExpectToLieStill();

  view.SetMyTurn(false);
  EXPECT_NEAR(Time(view.PlayValidSwipeAnimation(3, 4)).count(), 0.35, Late);
  EXPECT_TRUE(hand.IsActive());
  EXPECT_NEAR(Time(view.PlayInvalidSwipeAnimation(3, 4)).count(), 0.7, Late);
  ExpectToLieStill();
}

TEST_F(BoardAnimationControllerTest, APowerUpIsReachedByABlastUnlessIceCoversIt) {
  std::vector<int> reached;
  const auto blast = [&](int tile) {
    view.TryToBlast(tile, [&](int power_up) { reached.push_back(power_up); });
  };
  view.PutObstacle(EObstacleType::Ivy, 9);
  // The first blast takes the ivy alone, the second reaches the power-up, which stays.
  blast(9);
  EXPECT_TRUE(reached.empty());
  blast(9);
  blast(10);
  blast(10);  // where nothing is left
  EXPECT_EQ(reached, std::vector{9});
  EXPECT_EQ(collected, 1);
  ExpectToLieStill();
}

TEST_F(BoardAnimationControllerTest, StonesAreFlattenedWhereTheyLandAndNotOnTheirWay) {
  Item& stone = *view.Registry().GetItemByIndex(24);
  const Object& picture = *stone.Owner().Child("Picture");
  const Vector2 usual = picture.Scale();
  FallingItems falling(view.Grid());
  falling.Fall(stone, 24, 16);
  falling.Fall(*view.Registry().GetItemByIndex(25), 25, 17);
  // The stone falls on from 16, so 16 is not where it lands: at 1.5 rows it is past that tile and
  // still in the air.
  falling.Fall(stone, 16, 8);
  falling.MoveTo(1.5f);
  main.Frame();
  EXPECT_EQ(picture.Scale(), usual);
  falling.MoveTo(2);
  main.Frame();
  EXPECT_GT(picture.Scale().x, usual.x);
  EXPECT_LT(picture.Scale().y, usual.y);
}

TEST_F(BoardAnimationControllerTest, NoTwoItemsLookAlike) {
  std::set<std::string_view> pictures;
  // Ends at SuperStone: an item type listed after it would go unchecked.
  for (EItemType item{}; item <= EItemType::SuperStone; item = EItemType(int(item) + 1)) {
    EXPECT_TRUE(pictures.insert(LookOf(item).Picture).second);
  }
}

TEST_F(BoardAnimationControllerTest, TheLockNeverGoesBelowNothing) {
  view.IncreaseAnimationLock();
  // Without a floor the lock would be at -2 after this, and at -1 after the next increase.
  for (int i = 0; i < 3; ++i) view.DecreaseAnimationLock();
  view.IncreaseAnimationLock();
  EXPECT_TRUE(view.IsAnimating());
}

TEST_F(BoardAnimationControllerTest, AnIdleBoardNeedsNoMemory) {
  drawing.SetWatched(true);
  // Lets what is set up once be allocated before the count. Together with the run below it is
  // shorter than the four seconds between glints.
  main.Run(0.2s);
  const auto before = Testing::Allocations();
  main.Run(0.3s);
  EXPECT_EQ(Testing::Allocations(), before);
}

}  // namespace
}  // namespace Glintara::Views::Game
