/*
 * Sends the events of the league to tracking: its start and end, its games, the screens about it,
 * and the offers to save a multiplier. Each function fills in what is special about its event, and
 * `Track` adds the fields that all share. Most values are read from the models at the moment of
 * the call, so call these functions while the models still hold the league that is meant. The
 * events about one offer are tied together by an id that `SaveMultiplierSeen` sets.
 */
#include "game/tracking/league_tracking_helper.h"

#include <string>

#include "core/text/enum_name.h"
#include "game/match3/moves/booster_type.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/tracking/tracker_util.h"

namespace Glintara::Tracking::LeagueTrackingHelper {

using Data::BoosterClass;
using Data::BoostersModel;
using Data::ELeague;
using Data::LeaderboardData;
using Data::LeagueModel;
using Qtr::Tracking::TrackSystemBase;

namespace {

/// When the last offer to save a multiplier was shown. All events about that offer name it.
std::int64_t retry_funnel_id = 0;

// Null while the leaderboard has no row for the player, so callers check it.
const LeaderboardData* MyRow() {
  return LeagueModel::Current().Leaderboard().LocalUserData();
}

std::int64_t MyBatteries() {
  return MyRow() ? MyRow()->BatteryCount : 0;
}

// "-1" stands for no league, as -1 does for other values that are missing here.
std::string NameOf(ELeague league) {
  switch (league) {
    case ELeague::Junior:
      return "junior";
    case ELeague::Senior:
      return "senior";
    case ELeague::Genius:
      return "genius";
    case ELeague::None:
      break;
  }
  return "-1";
}

// Without an active multiplier the second field is -1, as in "senior:-1".
std::string WithMultiplier(ELeague league) {
  const auto* active = LeagueModel::Current().TryGetActiveMultiplierData();
  return JoinFields(NameOf(league), active ? active->Multiplier : -1);
}

// Takes the ids as arguments, because a league that has ended is named by its claim and not by the
// model.
std::string IdText(int league_id, ELeague league, int leaderboard_id) {
  return JoinFields(league_id, league) + std::to_string(leaderboard_id);
}

std::string IdText() {
  const auto& league = LeagueModel::Current();
  return IdText(league.LeagueId(), league.UserLeague(), league.LeaderboardId());
}

/// How long the league lasts, and the time since its end, which is below 0 until then.
std::string DurationText() {
  const auto& league = LeagueModel::Current();
  // The sign is turned round: with 30 minutes left the second field is -30, and it rises above 0
  // after the end.
  return JoinFields(league.LeagueTotalDurationInMinutes(), -league.GetRemainingTimeInMinutes());
}

// Overwrites the counter, genus and value, so it is no use to set them in the event. The value is
// the player's rank, or -1 without a row in the leaderboard.
void Track(AnalyticsEvent event) {
  event.Counter = "league";
  event.Genus = TrackerUtil::GetCommonGenus(MyBatteries());
  event.Value = MyRow() ? MyRow()->Ranking : -1;
  TrackSystemBase::Current().Track(event);
}

void TrackScreen(const char* kingdom, bool from_lobby) {
  Track({.Attribute = IdText(),
         .Kingdom = kingdom,
         .Phylum = from_lobby ? "lobby" : "locations",
         .Class = WithMultiplier(LeagueModel::Current().UserLeague())});
}

// `NoGame` takes the place that the game's id has in other events, so the id of the offer comes
// after it.
void TrackSaveMultiplier(const char* action, std::int64_t cost) {
  constexpr int NoGame = -1;
  Track({.Attribute = JoinFields(IdText(), NoGame, retry_funnel_id),
         .Kingdom = "retry",
         .Phylum = action,
         .Class = WithMultiplier(LeagueModel::Current().UserLeague()),
         .Family = std::to_string(cost)});
}

}  // namespace

void LeagueStarted() {
  const auto& league = LeagueModel::Current();
  // The family tells how full the leaderboard is: 12 rows of 50 give "12:50".
  Track({.Attribute = IdText(),
         .Kingdom = "start",
         .Phylum = DurationText(),
         .Class = NameOf(league.UserLeague()),
         .Family = JoinFields(league.Leaderboard().Rows().size(), league.LeaderboardCapacity())});
}

void LeagueGameStarted(std::int64_t game_id) {
  Track({.Attribute = JoinFields(IdText(), game_id),
         .Kingdom = "game_start",
         .Phylum = DurationText(),
         .Class = WithMultiplier(LeagueModel::Current().UserLeague())});
}

// The family holds the result, the batteries of this game, and the player's total as the
// leaderboard has it at the time of this call. It is empty without a row for the player.
void LeagueGameEnd(bool has_won, std::int64_t earned_batteries, std::int64_t game_id) {
  Track({.Attribute = JoinFields(IdText(), game_id),
         .Kingdom = "game_end",
         .Phylum = DurationText(),
         .Class = WithMultiplier(LeagueModel::Current().UserLeague()),
         .Family =
             MyRow() ? JoinFields(has_won ? "win" : "lose", earned_batteries, MyBatteries()) : ""});
}

void SaveMultiplierSeen(std::int64_t cost) {
  // A new offer gets a new id here, before its first event is sent. The events that follow reuse
  // it, so this must be called first; until then the id is 0.
  retry_funnel_id = TimestampInSeconds();
  TrackSaveMultiplier("seen", cost);
}

void SaveMultiplierAccepted(std::int64_t cost) {
  TrackSaveMultiplier("accept", cost);
}

void SaveMultiplierRejected(std::int64_t cost) {
  TrackSaveMultiplier("rejected", cost);
}

// Sent apart from the acceptance, with the same id, so that the two can be told apart and still
// matched.
void SaveMultiplierSucceeded(std::int64_t cost) {
  TrackSaveMultiplier("success", cost);
}

void LeaderboardSeen(bool from_lobby) {
  TrackScreen("leaderboard_screen", from_lobby);
}

void LeagueRulesSeen(bool from_lobby) {
  TrackScreen("rules_screen_seen", from_lobby);
}

void LeagueEnded(const Data::LeagueRewardClaimResponse& claim) {
  // Only the first reward is reported, and the claim must have at least one.
  const Data::LeagueReward& won = claim.Rewards.front();
  Data::BoosterReward attack;
  Data::BoosterReward score;
  // There is one place for each class of booster. If several rewards share a class, the last one
  // is reported; a class without any keeps the default values.
  for (const auto& reward : won.BoosterRewards) {
    const auto kind = BoostersModel::Current().GetBooster(reward.BoosterType).Type;
    if (kind == BoosterClass::Attack) attack = reward;
    if (kind == BoosterClass::Score) score = reward;
  }
  // The ids and the league come from the claim, but the multiplier, rank and batteries are still
  // read from the league model.
  Track({.Attribute = IdText(claim.LeagueId, claim.PreviousLeague, claim.LeaderboardId),
         .Kingdom = "end",
         .Class = WithMultiplier(claim.PreviousLeague),
         .Family = JoinFields(Qorvel::Core::EnumName(won.ChestType), won.CoinAward,
                              score.BoosterType, score.Count, attack.BoosterType, attack.Count)});
}

}  // namespace Glintara::Tracking::LeagueTrackingHelper
