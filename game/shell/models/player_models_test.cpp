/*
 * Feeds the player models answers from the server and values from the store, then checks what
 * their getters report. Models are created inside each test and start empty, while the fixture
 * supplies the stepped loop, with its clock and store, and the preferences of player 7. Answers
 * are either parsed from JSON or filled in field by field, and later ones are laid over earlier
 * ones. Time passes only where a test runs the loop.
 */
#include <functional>
#include <gmock/gmock.h>

#include "core/json/record_json.h"
#include "game/shell/models/daily_bonus_model.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/models/player_preferences.h"
#include "game/shell/models/streak_model.h"
#include "game/shell/models/user_config_model.h"
#include "game/shell/models/user_data_model.h"
#include "testing/stepped_loop.h"

namespace Glintara::Data {
namespace {

using namespace std::chrono_literals;
using Network::Rest::Response::WebLoginResponse;
using Network::Socket::Response::AuthenticateResponse;
using Network::Socket::Response::UserInfoChangeResponse;
using testing::ElementsAre;

// The loop is declared first, so it exists before the preferences and outlives them.
class PlayerModelsTest : public testing::Test {
 protected:
  Testing::SteppedLoop main;
  PlayerPreferences preferences{7};
};

TEST_F(PlayerModelsTest, ThePlayerIsKnownStepByStep) {
  UserDataModel user;
  // The user id is above the 32-bit range, so it would be damaged if a step on its way were
  // narrower than 64 bits.
  user.Update(*Qorvel::FromJson<WebLoginResponse>(
      R"({"error":0,"game_token":"s3cret","user_uid":5000000000,"user_days_since_install":3,"e":1,)"
      R"("o":{"r":500,"i":{"a":250,"r":0}}})"));
  AuthenticateResponse signed_in;
  signed_in.Name = "Mira";
  signed_in.Coins = 900;
  signed_in.GameCount = 17;
  // An empty record is enough here: LastGameData only has to be present.
  signed_in.GameState.emplace();
  user.Update(signed_in);
  // This answer has no name, game count or running match, so those from the sign-in must survive
  // it. Coins go from 900 to 1500.
  UserInfoChangeResponse change;
  change.Coins = 1500;
  change.Trophies = 42;
  // Beyond the last episode on purpose: EpisodeIndex() limits 5 to 2.
  change.EpisodeIndex = 5;
  user.Update(change);

  EXPECT_EQ(user.UserId(), 5'000'000'000);
  EXPECT_EQ(user.Name(), "Mira");
  EXPECT_TRUE(user.LastGameData());
  EXPECT_THAT(std::tuple(user.Coins(), user.Trophy(), user.EpisodeIndex(), user.DaysSinceInstall(),
                         user.GameCount()),
              std::tuple(1500, 42, 2, 3, 17));
  EXPECT_FALSE(FirstTimeConfig::IsFirstGroup());
  ASSERT_TRUE(user.Reward());
  user.ConsumeLoginReward();
  EXPECT_FALSE(user.Reward());
}

TEST_F(PlayerModelsTest, SettingsAreOnUntilThePlayerSwitchesThemOff) {
  UserConfigModel config;
  std::vector<UserConfigType> updates;
  const auto listening = config.OnUpdate([&](UserConfigType type) { updates.push_back(type); });
  EXPECT_TRUE(config.IsEnabled(UserConfigType::Music));
  // Music is on already, so Toggle returns early: nothing is stored and no listener is called.
  config.Toggle(UserConfigType::Music, true);
  EXPECT_FALSE(Engine::KeyValueStore::Current().HasKey("gl-music"));
  config.Toggle(UserConfigType::Music, false);
  config.Toggle(UserConfigType::Vibration, false);
  // A new model sees the change because the setting is read from the store, not from the model
  // that was toggled.
  EXPECT_FALSE(UserConfigModel().IsEnabled(UserConfigType::Music));
  // The fallback is 1, so a 0 can only come from a stored value.
  EXPECT_EQ(Engine::KeyValueStore::Current().GetInt("gl-music", 1), 0);
  EXPECT_EQ(Engine::KeyValueStore::Current().GetInt("gl-vib", 1), 0);
  EXPECT_THAT(updates, ElementsAre(UserConfigType::Music, UserConfigType::Vibration));
}

// Each row has a key, the value to store under it, and a check that must turn from false to true.
// The store isn't emptied between rows, so a check must not react to the keys of earlier rows
// either.
TEST_F(PlayerModelsTest, WhatEarlierVersionsHaveStoredStillCounts) {
  struct Stored {
    const char* key;
    int value;
    std::function<bool()> counts;
  };
  // The setting is captured by value, since the returned function outlives this call.
  const auto is_off = [](UserConfigType setting) {
    return [setting] { return !UserConfigModel::IsEnabled(setting); };
  };
  using namespace FirstTimeConfig;
  const auto is_done = [](FirstTime what) { return [what] { return IsDone(what); }; };
  for (const auto& [key, value, counts] :
       {Stored{"gl-invite", 0, is_off(UserConfigType::Challenge)},
        {"gl-sound", 0, is_off(UserConfigType::Sound)},
        {"gl-music", 0, is_off(UserConfigType::Music)},
        {"gl-notif", 0, is_off(UserConfigType::Notifications)},
        {"gl-vib", 0, is_off(UserConfigType::Vibration)},
        {"TutorialKey", 1, IsTutorialComplete},
        {"FirstStreakKey", 1, is_done(FirstTime::Streak)},
        {"FirstTimeLobbyKey", 1, is_done(FirstTime::Lobby)},
        {"FirstBookAnimationKey", 1, is_done(FirstTime::Book)},
        {"ShowTapAnimationForAttackBooster", 1, is_done(FirstTime::AttackBoosterTap)},
        {"ShowTapAnimationForScoreBoosterPrefKey", 1, is_done(FirstTime::ScoreBoosterTap)}}) {
    // Checked before storing as well, or a check that is always true would pass unnoticed.
    EXPECT_FALSE(counts()) << key;
    main.store.SetInt(key, value);
    // Needed for the first-time rows, which belong to the current player. The settings rows read
    // their keys directly.
    FirstTimeConfig::TakeOver();
    EXPECT_TRUE(counts()) << key;
  }
}

TEST_F(PlayerModelsTest, EachPlayerHasFirstTimesOfTheirOwn) {
  {
    // Player 8 is current only inside this block. Afterwards player 7 is current again and must
    // not see the finished tutorial.
    const PlayerPreferences somebody(8);
    FirstTimeConfig::CompleteTutorial();
    EXPECT_TRUE(FirstTimeConfig::IsTutorialComplete());
  }
  EXPECT_FALSE(FirstTimeConfig::IsTutorialComplete());
}

TEST_F(PlayerModelsTest, WhatIsNewIsToldOnce) {
  UserDataModel user;
  EXPECT_FALSE(user.TryGetVersionUpdate());
  user.Update(WebLoginResponse{.HasUpdate = true, .UpdateTitle = "New stones"});
  EXPECT_EQ(user.TryGetVersionUpdate()->UpdateTitle, "New stones");
  // The first call has cleared HasUpdate, so the same login isn't reported again.
  EXPECT_FALSE(user.TryGetVersionUpdate());

  DailyBonusModel bonus;
  bonus.ResetDailyBonus();
  EXPECT_FALSE(bonus.IsDailyBonusAvailable());
  // The second of the two lists is empty but still counts, so Bonuses has 2 entries.
  bonus.SetResponse(*Qorvel::FromJson<DailyBonusResponse>(
      R"({"d":2,"l":[[{"b":0,"a":50}],[]],"t":{"a":50,"g":[]},"r":null})"));
  EXPECT_TRUE(bonus.IsDailyBonusAvailable());
  EXPECT_FALSE(bonus.IsComebackBonusAvailable());
  EXPECT_EQ(bonus.Response().Bonuses.size(), 2U);
  bonus.ResetDailyBonus();
  EXPECT_FALSE(bonus.IsDailyBonusAvailable());
}

TEST_F(PlayerModelsTest, EpisodesComeAsThreeOrNotAtAll) {
  EpisodesModel episodes;
  EXPECT_EQ(episodes.GetMaxTrophy(), 0);
  // Of four episodes the first three are kept, so the highest trophy number is Hill's 500.
  episodes.SetEpisodes({{"Lagoon", 0, 49}, {"Wood", 50, 199}, {"Hill", 200, 500}, {"Moon", 501}});
  // Fewer than three are ignored as a whole: the upper limit of episode 0 stays 49 and doesn't
  // become 60.
  episodes.SetEpisodes({{"Lagoon", 0, 60}});
  EXPECT_EQ(episodes.Episodes().size(), 3U);
  EXPECT_EQ(episodes.GetMaxTrophy(), 500);
  EXPECT_EQ(episodes.GetEpisodeTrophyUpper(0), 49);
  // An index outside the list gives 0.
  EXPECT_EQ(episodes.GetEpisodeTrophyUpper(-1), 0);
}

TEST_F(PlayerModelsTest, AStreakCountsAtThreeWinsOrWhileItsTimeRuns) {
  StreakModel streak;
  // Sends one update and tells whether the streak is active right after it.
  const auto is_active = [&](int wins, std::int64_t seconds) {
    UserInfoChangeResponse change;
    change.StreakModeProgress = wins;
    change.RemainingSecondsForEndOfStreak = seconds;
    streak.Update(change);
    return streak.IsStreakActive();
  };
  // One win isn't enough, so only the 10 seconds make this active.
  EXPECT_TRUE(is_active(1, 10));
  main.Run(9s);
  EXPECT_TRUE(streak.IsStreakActive());
  EXPECT_NEAR(streak.RemainingSecondsForEndOfStreak().count(), 1, 0.1);
  // 11 seconds have passed since the update, and the rest is reported as 0, not as -1.
  main.Run(2s);
  EXPECT_FALSE(streak.IsStreakActive());
  EXPECT_EQ(streak.RemainingSecondsForEndOfStreak(), 0s);
  EXPECT_FALSE(is_active(1, 0));
  // Negative time counts as none, so the streak has ended at once.
  EXPECT_FALSE(is_active(2, -10));
  EXPECT_FLOAT_EQ(streak.CurrentStreakProgressRatio(), 2.0f / 3);
  // 4 wins are limited to 3, which is active without any time.
  EXPECT_TRUE(is_active(4, 0));

  AuthenticateResponse signed_in;
  signed_in.RemainingSecondsForEndOfStreak = 10;
  // The template takes this type too, because its fields have the same names.
  streak.Update(signed_in);
  EXPECT_TRUE(streak.IsStreakActive());
}

}  // namespace
}  // namespace Glintara::Data
