/*
 * Checks how one player's meters fill and empty, and how a match is divided between the two
 * players. Three bare numbers in braces stand for Attack, Score and Defence, in that order.
 */
#include "game/duel/booster_manager.h"

#include <gtest/gtest.h>

#include "game/match3/moves/booster_type.h"

namespace Glintara::Data {
namespace {

using Core::Match3::EBoosterType;
using Core::Match3::EItemType;

TEST(PlayerBoosters, AMeterTakesItsColorUntilItIsFull) {
  // Score starts at 1 of 2, so a single blue stone fills it; Attack and Defence start at 0 of 1.
  PlayerBoosters boosters({}, {.Attack = 1, .Score = 2, .Defence = 1}, {.Score = 1});

  EXPECT_FALSE(boosters.CanUse(EBoosterType::Meteor));
  EXPECT_TRUE(boosters.TryToCollect(EItemType::Blue));
  EXPECT_FALSE(boosters.TryToCollect(EItemType::Blue));
  // Attack and Defence still have room here, so the refusal shows that neither of them takes
  // green.
  EXPECT_FALSE(boosters.TryToCollect(EItemType::Green));

  EXPECT_TRUE(boosters.CanUse(EBoosterType::Meteor));
  EXPECT_FALSE(boosters.CanUse(EBoosterType::Ice));
  EXPECT_FALSE(boosters.CanUse(EBoosterType::Shield));
  EXPECT_FALSE(boosters.CanUse(EBoosterType::None));
}

TEST(PlayerBoosters, UsingABoosterEmptiesItsMeterAlone) {
  PlayerBoosters boosters({}, {3, 3, 4}, {3, 3, 4});

  // Shield uses the Defence meter, which falls from 4 to 0, while Attack and Score stay at 3 of 3.
  boosters.Use(EBoosterType::Shield);

  EXPECT_EQ(boosters.Collected().Defence, 0);
  EXPECT_FALSE(boosters.CanUse(EBoosterType::Shield));
  EXPECT_TRUE(boosters.CanUse(EBoosterType::Ice));
  EXPECT_TRUE(boosters.CanUse(EBoosterType::Hammer));
}

TEST(BoosterManager, GivesEachPlayerWhatLiesAtTheirPosition) {
  GameData match;
  // With the user at 1 instead of the default 0, mixed-up positions would show: the user's sizes
  // must be 5, 6, 7 and the rival's 3, 3, 4.
  match.MyPosition = 1;
  match.SelectedBoosters = {{{EBoosterType::Ice, EBoosterType::Meteor, EBoosterType::Shield},
                             {EBoosterType::Mine, EBoosterType::Hammer, EBoosterType::Shield}}};
  match.ActivationCosts = {{{3, 3, 4}, {5, 6, 7}}};
  match.BoosterFillCounts = {{{.Attack = 3}, {.Defence = 7}}};

  BoosterManager boosters;
  boosters.Update(match);

  EXPECT_EQ(boosters.Mine.Selected().Attack, EBoosterType::Mine);
  EXPECT_EQ(boosters.Mine.Sizes().Score, 6);
  EXPECT_TRUE(boosters.Mine.CanUse(EBoosterType::Shield));
  EXPECT_EQ(boosters.Theirs.Selected().Score, EBoosterType::Meteor);
  EXPECT_TRUE(boosters.Theirs.CanUse(EBoosterType::Ice));
}

}  // namespace
}  // namespace Glintara::Data
