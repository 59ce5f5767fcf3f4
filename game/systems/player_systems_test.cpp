/*
 * Tests what a change of the player's data does to the counters on screen and to the report of a
 * match. The model takes the server's numbers at once, while the screen may lag behind until
 * flying coins or trophies have landed. The tests play server messages and animation signals in
 * different orders and compare the shown count with the real one.
 */
#include <limits>

#include "game/shell/signals/lobby_signals.h"
#include "game/shell/signals/player_signals.h"
#include "game/shell/signals/scene_signals.h"
#include "game/systems/game_end_state_system.h"
#include "game/systems/systems_fixture.h"
#include "game/systems/user_info_update_system.h"
#include "game/systems/user_ui_system.h"

namespace Glintara::Systems {
namespace {

using namespace Network::Socket::Response;
using Config::EEffectType;
using Pennoro::Core::Signals::SignalBus;
using testing::ElementsAre;
using testing::IsEmpty;

// Here an effect takes off once, lands ten times and then completes. Tests often begin with a
// change and `Complete`, which brings the shown count up to the real one.
class PlayerSystemsTest : public SystemsFixture {
 protected:
  void ChangeUserInfo(std::int64_t coins, std::int64_t trophies, int error = 0) {
    UserInfoChangeResponse change;
    change.Error = error;
    change.Coins = coins;
    change.Trophies = trophies;
    Hear(change);
  }

  static void TakeOff(EEffectType effect) {
    SignalBus::Get<Config::AnimationStartedSignal>().Emit(effect);
  }
  static void Land(EEffectType effect) {
    SignalBus::Get<Config::AnimationLandedSignal>().Emit(effect);
  }
  static void Complete(EEffectType effect) {
    SignalBus::Get<Config::AnimationCompletedSignal>().Emit(effect);
  }
  static void HoldBack(std::int64_t coins) {
    SignalBus::Get<Config::SetCoinDifferenceSignal>().Emit(coins);
  }

  UserInfoUpdateSystem user_info_update;
  GameEndStateSystem game_end;
  UserUISystem user_ui;
};

// The refused change carries zeros, so taking it by mistake would show in both counts.
TEST_F(PlayerSystemsTest, AnErrorChangesNothing) {
  ChangeUserInfo(500, 20);
  Note<Config::UserInfoChangeResponseSignal>("change");
  ChangeUserInfo(0, 0, 9999);
  EXPECT_EQ(user.Coins(), 500);
  EXPECT_EQ(user.Trophy(), 20);
  EXPECT_THAT(notes, IsEmpty());

  GameEndResponse end;
  end.Error = 3;
  Hear(end);
  EXPECT_FALSE(match.IsGameOver());
  EpisodeIncreasedResponse episode;
  episode.Error = 1;
  Hear(episode);
  EXPECT_FALSE(episodes.IsEpisodeIncreased());
}

// The match starts from 500 coins and 20 trophies. The first change, to 450 and 35, gives -50 and
// 15. The second belongs to something else and must not alter them.
TEST_F(PlayerSystemsTest, TheEndOfAMatchRemembersWhatThePlayerHadBefore) {
  ChangeUserInfo(500, 20);
  GameEndResponse end;
  end.BaseCoinChange = 50;
  Hear(end);
  ChangeUserInfo(450, 35);
  ChangeUserInfo(900, 90);
  EXPECT_EQ(game_end.GameEndResponse().BaseCoinChange, 50);
  EXPECT_EQ(game_end.LastCoinCount(), 500);
  EXPECT_EQ(game_end.CoinDiff(), -50);
  EXPECT_EQ(game_end.TrophyDiff(), 15);
  EXPECT_TRUE(match.IsGameOver());
}

/// The server settles a match while its last moves are still being shown.
TEST_F(PlayerSystemsTest, AMatchIsToldOfWhenItIsSettledAndSeenToItsEnd) {
  // Runs once for each order of the two events. After the first of them nothing may be reported,
  // and after the second exactly one event.
  for (const bool is_settled_first : {true, false}) {
    preferences.SetBool("GameEndWillBeTrackedPrefsKey", true);
    Hear(GameEndResponse());
    const auto leave = [] { SignalBus::Get<Config::ChangeSceneSignal>().Emit("GameEndScene"); };
    is_settled_first ? ChangeUserInfo(500, 20) : leave();
    EXPECT_THAT(telemetry.events, IsEmpty());
    is_settled_first ? leave() : ChangeUserInfo(500, 20);
    ASSERT_THAT(telemetry.events, testing::SizeIs(1));
    EXPECT_EQ(telemetry.events[0].Counter, "game_end");
    telemetry.events.clear();
  }
}

// A gain of 100 is spread over ten landings, 10 for each. A loss isn't animated and shows at once.
TEST_F(PlayerSystemsTest, GainsAreCountedUpAsTheyLand) {
  ChangeUserInfo(1000, 0);
  Complete(EEffectType::Coin);
  ChangeUserInfo(1100, 0);
  TakeOff(EEffectType::Coin);
  std::vector<std::int64_t> left;
  for (int i = 0; i < 10; ++i) {
    Land(EEffectType::Coin);
    left.push_back(1100 - user_ui.Coin());
  }
  EXPECT_THAT(left, ElementsAre(90, 80, 70, 60, 50, 40, 30, 20, 10, 0));

  Note<Config::UserUIChangeSignal>("shown");
  Land(EEffectType::Battery);
  EXPECT_THAT(notes, IsEmpty()) << "nothing has changed";
  ChangeUserInfo(300, 0);
  EXPECT_EQ(user_ui.Coin(), 300) << "what is spent is gone at once";
  EXPECT_THAT(TakeNotes(), ElementsAre("shown Coin", "shown Trophy"));

  // A gain of 5 is smaller than the number of landings, and must still arrive whole. The 100 after
  // it starts from zero landings, so the shown count stays at 305.
  ChangeUserInfo(305, 0);
  TakeOff(EEffectType::Coin);
  for (int i = 0; i < 10; ++i) Land(EEffectType::Coin);
  Complete(EEffectType::Coin);
  EXPECT_EQ(user_ui.Coin(), 305);
  ChangeUserInfo(405, 0);
  EXPECT_EQ(user_ui.Coin(), 305) << "nothing of this gain has landed";

  ChangeUserInfo(405, 10);
  TakeOff(EEffectType::Trophy);
  for (int i = 0; i < 5; ++i) Land(EEffectType::Trophy);
  EXPECT_EQ(user_ui.Trophy(), 5);

  // The largest gain the type can hold: multiplying it by the number of landings would overflow.
  // After the tenth landing the count must be exact. The lowest trophy count is shown as 0.
  ChangeUserInfo(std::numeric_limits<std::int64_t>::max(),
                 std::numeric_limits<std::int64_t>::min());
  TakeOff(EEffectType::Coin);
  Land(EEffectType::Coin);
  for (int i = 0; i < 9; ++i) Land(EEffectType::Coin);
  EXPECT_EQ(user_ui.Coin(), user.Coins());
  EXPECT_EQ(user_ui.Trophy(), 0);
}

// Six of ten coins land before the gain of 100 is known. The other four share it, 25 each, so the
// seventh landing shows 1025 and the tenth 1100.
TEST_F(PlayerSystemsTest, WhatLandsBeforeTheServerTellsOfItCountsForThatGain) {
  ChangeUserInfo(1000, 0);
  Complete(EEffectType::Coin);
  TakeOff(EEffectType::Coin);
  for (int i = 0; i < 6; ++i) Land(EEffectType::Coin);
  ChangeUserInfo(1100, 0);
  Land(EEffectType::Coin);
  EXPECT_EQ(user_ui.Coin(), 1025) << "a quarter of what hasn't landed";
  for (int i = 0; i < 3; ++i) Land(EEffectType::Coin);
  EXPECT_EQ(user_ui.Coin(), 1100);

  // All ten land early this time, so the next gain shows at once. They count for that gain only:
  // the one after it waits again.
  TakeOff(EEffectType::Coin);
  for (int i = 0; i < 10; ++i) Land(EEffectType::Coin);
  ChangeUserInfo(1200, 0);
  EXPECT_EQ(user_ui.Coin(), 1200) << "all of it has landed";
  ChangeUserInfo(1300, 0);
  EXPECT_EQ(user_ui.Coin(), 1200);
}

// Seven of ten have landed when the lobby is done, which makes 1070. The end of the lobby's tasks
// must not add the 30 still in the air.
TEST_F(PlayerSystemsTest, CoinsInTheAirAreNotShownWhenTheLobbyHasToldItsNews) {
  ChangeUserInfo(1000, 0);
  Complete(EEffectType::Coin);
  ChangeUserInfo(1100, 0);
  TakeOff(EEffectType::Coin);
  for (int i = 0; i < 7; ++i) Land(EEffectType::Coin);
  SignalBus::Get<Config::LobbyTasksCompleteSignal>().Emit();
  EXPECT_EQ(user_ui.Coin(), 1070);
  for (int i = 0; i < 3; ++i) Land(EEffectType::Coin);
  Complete(EEffectType::Coin);
  ChangeUserInfo(1200, 0);
  EXPECT_EQ(user_ui.Coin(), 1100) << "nothing of this gain has landed";
}

// Of the gain of 150, 50 belong to the new episode. The end of the lobby's tasks shows the other
// 100, and the 50 stay back until the amount held back is set to 0 and the effect completes.
TEST_F(PlayerSystemsTest, CoinsWithAnAnimationOfTheirOwnAreShownWithIt) {
  ChangeUserInfo(1000, 0);
  Complete(EEffectType::Coin);
  EpisodeIncreasedResponse episode;
  episode.CoinsWon = 50;
  Hear(episode);
  ChangeUserInfo(1150, 0);
  EXPECT_EQ(user_ui.Coin(), 1000);
  SignalBus::Get<Config::LobbyTasksCompleteSignal>().Emit();
  EXPECT_EQ(user_ui.Coin(), 1100);
  HoldBack(0);
  Complete(EEffectType::Coin);
  EXPECT_EQ(user_ui.Coin(), 1150);

  HoldBack(50);
  user.Update({.Reward = {{.Reward = {{.Amount = 200}}}}});
  user_ui.Initialize();
  // 1150 - 200 - 50 = 900. Completing the effect releases the 200, but the 50 stay held back until
  // they are set otherwise.
  EXPECT_EQ(user_ui.Coin(), 900) << "the login has brought 200, and today's gift 50";
  Complete(EEffectType::Coin);
  EXPECT_EQ(user_ui.Coin(), 1100);
  ChangeUserInfo(20, 0);
  // 20 - 50 would be -30, and the shown count stops at 0.
  EXPECT_EQ(user_ui.Coin(), 0) << "more is held back than the player has left";
}

}  // namespace
}  // namespace Glintara::Systems
