/*
 * Feeds a small JSON catalogue to a boosters model before each test, then checks sorting,
 * defaults, choices, stock, texts and episode unlocks against it. The catalogue is shuffled on
 * purpose and holds an id that the game doesn't know, so the expected lists depend on its exact
 * rows. Tests that need stock hand it over through `SetStock`; without it, just the default
 * boosters can be chosen.
 */
#include "game/shell/models/boosters_model.h"

#include <gmock/gmock.h>

#include "core/json/record_json.h"
#include "engine/storage/folders.h"
#include "engine/storage/texts.h"
#include "game/match3/moves/booster_type.h"
#include "game/protocol/messages/player_responses.h"
#include "testing/console_texts.h"

namespace Glintara::Data {
namespace {

using enum EBoosterType;
using Network::Socket::Response::BoosterInventoryItem;
using Network::Socket::Response::UserInventory;
using testing::ElementsAre;
using testing::IsEmpty;

std::vector<EBoosterType> Ids(const std::vector<Booster>& boosters) {
  std::vector<EBoosterType> ids;
  for (const Booster& booster : boosters) ids.push_back(booster.Id);
  return ids;
}

class BoostersModelTest : public testing::Test {
 protected:
  BoostersModelTest() {
    // Entry 99 claims to be a default and comes first by its order, yet it must neither show up
    // nor replace Ice as the default for attacks.
    boosters.SetBoostersResponse(
        *Qorvel::FromJson<BoosterResponse>(R"({"error":0,"x":5,"m":4.5,"l":[
        {"i":13,"t":1,"p":30,"o":5,"e":0},
        {"i":15,"t":1,"o":4,"d":true,"e":0},
        {"i":9,"t":0,"p":60,"o":3,"e":2},
        {"i":2,"t":0,"o":1,"d":true,"e":0},
        {"i":3,"t":0,"p":40,"o":2,"e":1},
        {"i":1,"t":2,"o":0,"d":true,"e":0},
        {"i":16,"t":1,"o":6,"e":3},
        {"i":12,"t":1,"o":7,"e":-1},
        {"i":99,"t":0,"o":0,"d":true,"e":0}]})"));
  }

  // Replaces the whole stock: a booster left out of the map is one that the player no longer has.
  void SetStock(const std::map<EBoosterType, int>& stock) {
    std::vector<BoosterInventoryItem> items;
    for (const auto& [booster, amount] : stock) {
      items.push_back({static_cast<int>(booster), amount});
    }
    boosters.SetInventory(UserInventory{std::move(items)});
  }

  BoostersModel boosters;
};

TEST_F(BoostersModelTest, KnowsTheBoostersOfEachKindInTheirOrder) {
  EXPECT_THAT(Ids(boosters.GetSortedBoosters(BoosterClass::Attack)), ElementsAre(Ice, Ivy, Mine));
  EXPECT_THAT(Ids(boosters.GetSortedBoosters(BoosterClass::Score)),
              ElementsAre(Hammer, Lightning, SlingShot, Meteor));
  EXPECT_EQ(boosters.GetBooster(Lightning).CoinPrice, 30);
  EXPECT_EQ(boosters.GetBooster(Shield).Type, BoosterClass::Defence);
  EXPECT_EQ(boosters.GetBooster(Tornado).Id, Ice);
}

// Without stock, selecting Ivy changes nothing. Later, Mine with -3 and Tornado, which isn't in
// the catalogue, are refused too; otherwise Mine would push out Ivy, as both are for attacks.
TEST_F(BoostersModelTest, OnlyWhatThePlayerHasComesAlong) {
  boosters.Select(Ivy);
  EXPECT_EQ(boosters.Selected(), (ChosenBoosters{Ice, Hammer, Shield}));
  SetStock({{Ivy, 2}, {Lightning, 1}, {Mine, -3}});
  for (const EBoosterType booster : {Ivy, Lightning, Mine, Tornado}) boosters.Select(booster);
  EXPECT_EQ(boosters.Selected(), (ChosenBoosters{Ivy, Lightning, Shield}));

  // A new inventory also corrects a choice already made: Ivy still has one left and stays, while
  // Lightning falls back to Hammer.
  SetStock({{Ivy, 1}});
  EXPECT_EQ(boosters.Selected().Attack, Ivy);
  EXPECT_EQ(boosters.Selected().Score, Hammer) << "the last Lightning is gone";
  EXPECT_EQ(boosters.GetBoosterCount(Lightning), 0);
  boosters.SetInventory({});
  EXPECT_EQ(boosters.Selected().Attack, Ice);
}

TEST_F(BoostersModelTest, ACatalogueWithoutDefaultsKeepsThoseBefore) {
  boosters.SetBoostersResponse({.Boosters = {{.Id = Ivy}}});
  EXPECT_EQ(boosters.Selected().Attack, Ice);
  EXPECT_EQ(boosters.Selected().Score, Hammer);

  BoostersModel empty;
  empty.SetBoostersResponse({});
  EXPECT_EQ(empty.GetBooster(Ivy).Id, None);
}

TEST_F(BoostersModelTest, EveryBoosterHasItsPictureAndTexts) {
  // Declared before the texts, so it already exists while they are built and as they are used.
  const Testing::ConsoleTexts missing;
  const Engine::Texts texts;
  for (const auto& booster : Core::Match3::AllBoosters) {
    if (!booster.IsBuilt()) continue;
    const auto picture = boosters.GetBoosterData(booster.Type).Image + ".svg";
    EXPECT_TRUE(exists(Engine::AssetsFolder() / "pictures" / picture)) << picture;
  }
  EXPECT_THAT(missing, IsEmpty());
  EXPECT_EQ(boosters.GetBoosterData(Tornado).Title, "Ice") << "the default attack booster";
}

TEST_F(BoostersModelTest, EpisodesKnowWhatTheyUnlock) {
  EXPECT_THAT(BoostersModel().GetEpisodeBoosters(0), IsEmpty());
  // Shield has episode 0 as well but isn't listed, since defence boosters aren't part of the
  // result.
  EXPECT_THAT(boosters.GetEpisodeBoosters(0), ElementsAre(Ice, Hammer, Lightning));
  EXPECT_THAT(boosters.GetEpisodeBoosters(1), ElementsAre(Ivy));
  EXPECT_THAT(boosters.GetEpisodeBoosters(2), ElementsAre(Mine));
}

}  // namespace
}  // namespace Glintara::Data
