/*
 * Checks the exact texts of the events that the tracking helpers send, from the first tutorial to
 * matches, leagues and the daily bonus. The tests call the helpers in the order the game would,
 * advance a stepped clock and compare what the fake telemetry has collected. The helpers are free
 * functions that remember values between calls, such as start times, counts and results, so the
 * order of the calls matters and many expectations check what is carried over or forgotten.
 */
#include <gmock/gmock.h>

#include "engine/runtime/workers.h"
#include "framework/adapters/tracked_events_fixture.h"
#include "framework/web/game_version.h"
#include "game/duel/booster_manager.h"
#include "game/duel/game_manager.h"
#include "game/match3/moves/booster_type.h"
#include "game/protocol/messages/match_responses.h"
#include "game/protocol/messages/player_responses.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/models/player_preferences.h"
#include "game/shell/models/streak_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/tracking/daily_bonus_tracking_helper.h"
#include "game/tracking/league_tracking_helper.h"
#include "game/tracking/match_counts.h"
#include "game/tracking/match_tracking.h"
#include "game/tracking/play_tracking_helper.h"
#include "game/tracking/session_tracking.h"
#include "game/tracking/tracker_util.h"
#include "testing/stepped_loop.h"

namespace Glintara::Tracking {
namespace {

using namespace std::chrono_literals;
using namespace Network::Socket::Response;
using Data::EBoosterType;
using testing::ElementsAre;
using testing::IsEmpty;

// OpenMatch lists this id first among the players, and position 0 makes the first turn this
// player's own.
constexpr std::int64_t Me = 9;

// Sets up the models that the helpers read. `match` is built from the clock and the preferences,
// so both have to be declared before it.
class TrackingTest : public testing::Test {
 protected:
  // These values give the genus "1250:-1:340:0:0:2" that most expectations contain: 1250 coins,
  // 340 trophies, episode 0, 0 days and 2 matches.
  TrackingTest() {
    AuthenticateResponse signed_in;
    signed_in.Coins = 1250;
    signed_in.Trophy = 340;
    signed_in.GameCount = 2;
    user.Update(signed_in);
  }

  // Brings the match to its start: first the table, then the start data, then the boosters, which
  // are taken from the match. The rival's 77 trophies show up in `game_start`. A failed
  // ASSERT_TRUE leaves only this method, and the test itself goes on.
  void OpenMatch(std::int64_t game_id, bool starts = true) {
    const std::vector Boosters{EBoosterType::Ice, EBoosterType::Hammer, EBoosterType::Shield};
    const JoinTableResponse table{.Players = {{{.UserId = Me}, {.UserId = 4, .Trophy = 77}}}};
    const StartGameResponse start{.Board = std::vector(64, 1),
                                  .Weights = std::vector{1, 2, 3},
                                  .StartingPosition = starts ? 0 : 1,
                                  .TotalTurnCount = 10,
                                  .TurnsPerUser = 2,
                                  .ScoreMultiplier = 10,
                                  .SelectedBoosters = {{Boosters, Boosters}},
                                  .TurnTime = 30,
                                  .AttackTurnTime = 15,
                                  .ActivationCosts = {{{3, 3, 4}, {3, 3, 4}}},
                                  .GameId = game_id};
    ASSERT_TRUE(match.Update(table, Me).IsSuccessful());
    ASSERT_TRUE(match.Update(start).IsSuccessful());
    boosters_in_match.Update(match.Data());
    RoundEndTrackingHelper::SetTotalGivenTime(30s);
    GameStartTrackingHelper::TrackGameStart(false);
  }

  // The round is told before the turn changes, because only the player's own turns are reported
  // and the match has to say still whose turn it was.
  void EndTurn() {
    RoundEndTrackingHelper::TrackRoundEnd();
    match.ChangeTurn();
  }

  /// What was told since the last call.
  std::vector<std::string> Told() {
    auto texts = telemetry.Texts();
    telemetry.events.clear();
    return texts;
  }

  const Engine::Workers no_threads{0};
  Testing::SteppedLoop main;  // the first second is 1767225600 in Unix time
  Data::PlayerPreferences preferences{7};
  Qtr::Build::GameVersion version{"missing"};
  Qtr::Tracking::TrackedEvents telemetry;
  Data::UserDataModel user;
  Data::StreakModel streak;
  Data::BoostersModel boosters;
  Data::LeagueModel league;
  Data::GameManager match{main.clock, preferences};
  Data::BoosterManager boosters_in_match;
};

TEST_F(TrackingTest, AMatchIsToldFromItsButtonToItsEnd) {
  PlayTrackingHelper::Play();
  EXPECT_THAT(Told(), IsEmpty()) << "the tutorial isn't complete";
  FirstTimeConfig::CompleteTutorial();
  PlayTrackingHelper::Play();
  GameStartTrackingHelper::SetGameStartDirectory(GameStartTrackingHelper::DirectoryPlayLobby);
  // The 5 s separate the two timestamps of the later events: Play gives 1767225600000 and PlayNow
  // 1767225605000. Both come back in `game_start` and `game_end`, followed by the match id.
  main.clock.Advance(5s);
  PlayTrackingHelper::PlayNow(PlayNowState::Lobby);
  OpenMatch(88);
  EXPECT_FALSE(preferences.IsChanged()) << "after a crash, it would be told again";
  GameStartTrackingHelper::TrackGameStart(false);  // the screen has been loaded anew
  EXPECT_THAT(Told(),
              ElementsAre("play lobby 0 1250:-1:340:0:0:2 1767225600000",
                          "play_now lobby 0:0 1250:-1:340:0:0:2 1767225600000:1767225605000",
                          "game_start classic:easy play_lobby 15:2:15:2 0:0:beginner:1 "
                          "1250:-1:340:0:0:2 77 1767225600000:1767225605000:88"));

  // The turn lasts 12 s until the attack turn starts, which then lasts 4 s; the event ends its
  // first field with "12:4". The two moves are worth 30 + 60 = 90 points, told next to the total
  // of 900 that was set on the match.
  RoundEndTrackingHelper::StartTurn();
  MatchCounts::CountMyMove(true, true, 30);
  MatchCounts::CountMyMove(true, false, 60);
  MatchCounts::CountMyScoreBooster();
  main.clock.Advance(12s);
  RoundEndTrackingHelper::StartAttackTurn();
  MatchCounts::CountAttackBooster(true, true);
  main.clock.Advance(4s);
  match.SetMyScore(900);
  EndTurn();
  EXPECT_THAT(Told(), ElementsAre("round_end 2:2:1:30:15:12:4 0:4:0:0:3:1:0:3:1 0:4:1:0:3:0:0:3:0 "
                                  "90:900:0:0 1250:-1:340:0:0:2 1 88"));

  RoundEndTrackingHelper::StartTurn();
  // The rival's 40 + 50 = 90 points aren't told now but appear in the player's next `round_end`,
  // as "0:900:90:0".
  MatchCounts::CountTheirMove(true, 40);
  MatchCounts::CountTheirScoreBooster(50);
  EndTurn();
  EXPECT_THAT(Told(), IsEmpty()) << "only one's own turns are told";

  RoundEndTrackingHelper::StartTurn();
  // 44 s are more than the 30 s given, and the event says 30. No attack turn was started, so its
  // time is 0.
  main.clock.Advance(44s);
  EndTurn();
  EXPECT_THAT(Told(), ElementsAre("round_end 2:0:0:30:15:30:0 0:4:0:0:3:0:0:3:0 0:4:0:0:3:1:0:3:0 "
                                  "0:900:90:0 1250:-1:340:0:0:2 2 88"))
      << "what the rival did since the last one counts, and the given time lasts";

  GameEndTrackingHelper::SetTotalScore(true, 900);
  GameEndTrackingHelper::SetTotalScore(false, 90);
  // The first result stays: the event says "leave" although "win" is set afterwards.
  GameEndTrackingHelper::SetGameEndResult(GameEndTrackingHelper::GameEndResultLeave);
  GameEndTrackingHelper::SetGameEndResult(GameEndTrackingHelper::GameEndResultWin);
  GameEndTrackingHelper::SetTrophyChange(-4);
  GameEndTrackingHelper::SetCoinChange(20);
  {
    // While this object exists, the preferences of player 8 are the current ones. At the end of
    // the block those of player 7 are current again, and the match can be told.
    const Data::PlayerPreferences somebody_else(8);
    GameEndTrackingHelper::TrackGameEnd();
    EXPECT_THAT(Told(), IsEmpty()) << "it wasn't their match";
  }
  GameEndTrackingHelper::TrackGameEnd();
  EXPECT_FALSE(preferences.IsChanged());
  // The end was told by the first call, so this one adds nothing. The 60 in the event are the
  // seconds since the match began: 12 + 4 + 44.
  GameEndTrackingHelper::TrackGameEnd();
  EXPECT_THAT(Told(),
              ElementsAre("game_end classic play_lobby leave:900:90:2:1:0:1:1:1:1:0 2:-4:20 "
                          "1250:-1:340:0:0:2 60 1767225600000:1767225605000:88"));
}

// Opening the same match twice, as after a reconnection, tells its start once. A new id is told
// again, so four openings give two starts.
TEST_F(TrackingTest, EachMatchBeginsOnce) {
  for (const int game : {88, 88, 89, 89}) OpenMatch(game);
  std::vector<std::string> starts = Told();
  std::erase_if(starts, [](const auto& text) { return !text.starts_with("game_start"); });
  EXPECT_THAT(starts, ElementsAre(testing::EndsWith(":88"), testing::EndsWith(":89")));
}

// A practice match goes through the same calls as a real one, with moves, a score and an end, and
// none of them may tell anything or leave counts behind.
TEST_F(TrackingTest, PracticeTellsNothingAndLeavesNothingForTheNextMatch) {
  ASSERT_TRUE(match.SetSessionAsSinglePlay({}).IsSuccessful());
  GameStartTrackingHelper::TrackGameStart(false);
  MatchCounts::CountMyMove(true, true, 30);
  MatchCounts::CountTheirScoreBooster(50);
  GameEndTrackingHelper::SetTotalScore(true, 900);
  EndTurn();
  GameEndTrackingHelper::TrackGameEnd();
  EXPECT_THAT(Told(), IsEmpty());

  OpenMatch(89);
  // Throws away the `game_start` of match 89, so that only its end is compared. The zeros there
  // show that the 900 points and the counted moves of the practice are gone. Its two timestamps
  // are empty, because neither Play nor PlayNow was called.
  Told();
  GameEndTrackingHelper::TrackGameEnd();
  EXPECT_THAT(Told(), ElementsAre("game_end classic :0:0:0:0:0:0:0:0:0:0 0:0:0 1250:-1:340:0:0:2 "
                                  "::89"));
}

// The end of a pause or of a lost connection carries the timestamp of its beginning, which ties
// the two events together. The disconnection comes 12.9 s after the start, hence 1767225612900 in
// both of its events.
TEST_F(TrackingTest, PausesAndLossesOfTheConnectionAreToldWithTheirEnds) {
  using Qtr::Network::DisconnectReason;
  InterruptionTrackingHelper::Resume(1s);
  EXPECT_THAT(Told(), IsEmpty()) << "there was no pause";
  TrackerUtil::SaveGameState(true);
  InterruptionTrackingHelper::Pause();
  InterruptionTrackingHelper::Pause();
  main.clock.Advance(12.9s);
  // The 12.9 s are told as whole seconds, cut off to 12 and not rounded.
  InterruptionTrackingHelper::Resume(12.9s);
  ConnectionTrackingHelper::Disconnect(DisconnectReason::MaxReconnectionAttempts);
  main.clock.Advance(3s);
  // The state is read anew for each event: the disconnection says "game" and the reconnection
  // "no_game", while the reason is repeated from the disconnection.
  TrackerUtil::SaveGameState(false);
  ConnectionTrackingHelper::Reconnect(3s);
  EXPECT_THAT(
      Told(),
      ElementsAre("interruption pause game 0:0 1250:-1:340:0:0:2 session : 1767225600000",
                  "interruption resume game 0:0 1250:-1:340:0:0:2 12 session : 1767225600000",
                  "connection disconnect game MaxReconnectionAttempts 0:0 1250:-1:340:0:0:2 "
                  "session : 1767225612900",
                  "connection reconnect no_game MaxReconnectionAttempts 0:0 1250:-1:340:0:0:2 3 "
                  "session : 1767225612900"));
}

// The league lasts 86400 s and has 600 s left, told in minutes as "1440:-10". The entry with user
// id 0 is the player's, so place 2 and its 35 batteries are in the events, the batteries where the
// genus otherwise has the 340 trophies.
TEST_F(TrackingTest, ALeagueIsToldWithThePlayersPlaceInIt) {
  LeagueInfoResponse info;
  info.LeagueId = 12;
  info.GroupId = 345;
  info.LeagueName = "senior";
  info.LeagueDuration = 86400;
  info.RemainingTimeInSeconds = 600;
  league.Update(info);
  league.InitializeLeagueLeaderboard(
      {.Leaderboard = {{.UserId = 4, .Ranking = 1},
                       {.UserId = 0, .Ranking = 2, .BatteryCount = 35}}});
  LeagueTrackingHelper::LeagueStarted();
  LeagueTrackingHelper::LeagueGameStarted(88);
  LeagueTrackingHelper::LeagueGameEnd(true, 20, 88);
  LeagueTrackingHelper::LeagueGameEnd(false, 0, 89);
  EXPECT_THAT(
      Told(),
      ElementsAre("league start 1440:-10 senior 2:0 1250:-1:35:0:0:2 2 12:2345",
                  "league game_start 1440:-10 senior:-1 1250:-1:35:0:0:2 2 12:2345:88",
                  "league game_end 1440:-10 senior:-1 win:20:35 1250:-1:35:0:0:2 2 12:2345:88",
                  "league game_end 1440:-10 senior:-1 lose:0:35 1250:-1:35:0:0:2 2 12:2345:89"));
  // Without entries the player has no place, told as -1, and the genus has 0 batteries. It doesn't
  // go back to the trophies.
  league.InitializeLeagueLeaderboard({});
  LeagueTrackingHelper::LeaderboardSeen(true);
  LeagueTrackingHelper::LeagueRulesSeen(false);
  LeagueTrackingHelper::SaveMultiplierSeen(90);
  // The later retry events still end with 1767225600, the second at which the offer was seen, and
  // not with the time of the answer.
  main.clock.Advance(2s);
  LeagueTrackingHelper::SaveMultiplierAccepted(90);
  LeagueTrackingHelper::SaveMultiplierSucceeded(90);
  LeagueTrackingHelper::SaveMultiplierRejected(90);
  // This event describes the league that has ended, so its name and ids come from the response, 11
  // and "junior", and not from the current league 12.
  LeagueTrackingHelper::LeagueEnded({.Rewards = {{{.CoinAward = 200}, Data::EChestType::Chest3}},
                                     .PreviousLeague = Data::ELeague::Junior,
                                     .LeagueId = 11,
                                     .LeaderboardId = 7});
  EXPECT_THAT(
      Told(),
      ElementsAre("league leaderboard_screen lobby senior:-1 1250:-1:0:0:0:2 -1 12:2345",
                  "league rules_screen_seen locations senior:-1 1250:-1:0:0:0:2 -1 12:2345",
                  "league retry seen senior:-1 90 1250:-1:0:0:0:2 -1 12:2345:-1:1767225600",
                  "league retry accept senior:-1 90 1250:-1:0:0:0:2 -1 12:2345:-1:1767225600",
                  "league retry success senior:-1 90 1250:-1:0:0:0:2 -1 12:2345:-1:1767225600",
                  "league retry rejected senior:-1 90 1250:-1:0:0:0:2 -1 12:2345:-1:1767225600",
                  "league end junior:-1 Chest3:200:0:0:0:0 1250:-1:0:0:0:2 -1 11:17"));
}

// Follows a new player from the tracking question through the tutorial to the lobby. The boosters
// are told in two events, one for each class.
TEST_F(TrackingTest, TheWayToTheFirstDuelIsTold) {
  boosters.SetBoostersResponse(
      {.Boosters = {
           {.Id = EBoosterType::Ice, .Type = Data::BoosterClass::Attack, .IsDefault = true},
           {.Id = EBoosterType::Hammer, .Type = Data::BoosterClass::Score},
           {.Id = EBoosterType::Lightning,
            .Type = Data::BoosterClass::Score,
            .InventoryOrder = 1}}});
  // Only the hammer is in the inventory, four times, told as "15:4". The lightning isn't, and is
  // told with 0. The default booster has -1 in place of a number.
  boosters.SetInventory({{.Boosters = {{{static_cast<int>(EBoosterType::Hammer), 4}}}}});
  AppTrackingHelper::IdfaPopupSeen();
  AppTrackingHelper::IdfaPopupAction(true);
  AppTrackingHelper::IdfaPopupAction(false);
  BoosterInventoryTrackingHelper::SendBoosterEvents(true);
  TutorialLobbyTrackingHelper::Start();
  main.clock.Advance(2s);
  TutorialLobbyTrackingHelper::Play();
  main.clock.Advance(60s);
  // Marked as complete before End is called, so the last event says "faq", while the two before it
  // say "ftue". Its 62 s count from Start: 2 + 60.
  FirstTimeConfig::CompleteTutorial();
  TutorialLobbyTrackingHelper::End();
  ViewTrackingHelper::ViewLobby();
  EXPECT_THAT(Told(), ElementsAre("idfa_popup native_popup seen session",
                                  "idfa_popup native_popup accept session",
                                  "idfa_popup native_popup reject session",
                                  "attack_booster_inventory app_open 2 2:-1/ session : 0)",
                                  "score_booster_inventory app_open 0 15:4/13:0/ session : 0)",
                                  "tutorial start ftue 1767225600000",
                                  "tutorial play ftue 1767225600000:1767225602000",
                                  "tutorial tutorial_end faq complete 62 1767225600000",
                                  "view lobby lobby auto_trigger 1250:-1:340:0:0:2 session"));
}

// The value 99 has no name among the boosters, so its number is told instead of failing. Rewards
// are joined in one field, each closed by a slash.
TEST_F(TrackingTest, ADailyBonusIsToldWhenItIsSeenAndTaken) {
  DailyBonusTrackingHelper::Show(
      {.CurrentDay = 3,
       .TodayBonus = {{.BoosterRewards = {{EBoosterType::Hammer, 2}, {EBoosterType(99), 1}},
                       .CoinAward = 100,
                       .IsStreakMode = true}}});
  // Click gets no bonus passed in. It repeats the rewards and the day that Show was given, so Show
  // has to come first.
  DailyBonusTrackingHelper::Click();
  EXPECT_THAT(Told(), ElementsAre("daily_bonus seen booster:Hammer:2/booster:99:1/coin:100/"
                                  "streak_mode:active/ 1250:-1:340:0:0:2 3 session",
                                  "daily_bonus claim claim booster:Hammer:2/booster:99:1/coin:100/"
                                  "streak_mode:active/ 1250:-1:340:0:0:2 3 session"));
}

}  // namespace
}  // namespace Glintara::Tracking
