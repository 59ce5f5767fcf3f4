/*
 * Serves the league's rankings, the list of chests and the claiming of chests. Ranks are worked
 * out from RankedPlaces at each request, and ChestOf is the one table behind both the description
 * and the payout, so the two agree. A claim gathers the player's unclaimed places from ended
 * periods, merges their chests into one, marks the places as claimed and then gives the merged
 * chest.
 */
#include "backend/services/league_api.h"

#include <algorithm>
#include <utility>

#include "backend/world/league.h"
#include "game/match3/moves/booster_type.h"
#include "game/protocol/web/league_errors.h"
#include "game/protocol/web/league_records.h"

namespace Glintara::Servers {

using Data::LeaderboardData;
using Data::LeagueReward;
using Engine::HttpResponse;
using Network::Rest::LeagueErrors;

namespace {

// The rank is the position in the list, so `places` must come with the best first. The size is
// read before the new entry is in: the first player gets 0 + 1 = 1. Players with equal batteries
// still get different ranks.
std::vector<LeaderboardData> RanksOf(const std::vector<LeaguePlace>& places) {
  std::vector<LeaderboardData> ranks;
  for (const LeaguePlace& place : places) {
    ranks.push_back({.UserId = place.UserId,
                     .Ranking = static_cast<int>(ranks.size()) + 1,
                     .UserName = place.Name,
                     .BatteryCount = place.Batteries});
  }
  return ranks;
}

// The tests go from the best place down, so their order matters: place 3 must be caught before the
// test for 10. Place 7 gets 100 coins in a Chest2, place 11 gets 50 in a Chest1.
LeagueReward ChestOf(int place) {
  using enum Core::Match3::EBoosterType;
  using enum Data::EChestType;
  if (place == 1) return {{.BoosterRewards = {{Lightning, 2}}, .CoinAward = 500}, Chest5};
  if (place == 2) return {{.BoosterRewards = {{Ivy, 1}}, .CoinAward = 300}, Chest4};
  if (place == 3) return {{.CoinAward = 150}, Chest3};
  if (place <= 10) return {{.CoinAward = 100}, Chest2};
  return {{.CoinAward = 50}, Chest1};
}

/// Puts the contents of another chest into this one, which then looks like the other.
void Add(const LeagueReward& added, LeagueReward& chest) {
  chest.CoinAward += added.CoinAward;
  // The last chest added decides the look, so callers add the one to be shown last.
  chest.ChestType = added.ChestType;
  for (const auto& [booster, count] : added.BoosterRewards) {
    const auto same =
        std::ranges::find(chest.BoosterRewards, booster, &Data::BoosterReward::BoosterType);
    // Each booster keeps a single entry: two chests for a first place give 1000 coins and one
    // entry of 4 Lightning, not two of 2.
    if (same == chest.BoosterRewards.end()) {
      chest.BoosterRewards.push_back({booster, count});
    } else {
      same->Count += count;
    }
  }
}

Data::LeagueRewardDefinitionResponse DescribeChests() {
  Data::LeagueRewardDefinitionResponse answer;
  for (int place = 1; place <= LeaguePlaces; ++place) {
    const LeagueReward chest = ChestOf(place);
    answer.LeagueRewardDefinitions.push_back({place, chest.ChestType, PartsOf(chest)});
  }
  return answer;
}

}  // namespace

void LeagueApi::AddTo(Router& router) {
  router.On("GET", "/game/league/rankings",
            _game.ForPlayer([this](const WebCall&, int player) { return ShowRankings(player); }));
  router.On("GET", "/game/league/reward-definition",
            _game.ForPlayer([](const WebCall&, int) { return GameAnswer(DescribeChests()); }));
  router.On("GET", "/game/league/claim",
            _game.ForPlayer(
                _game.Once([this](const WebCall&, int player) { return GiveChest(player); })));
}

HttpResponse LeagueApi::ShowRankings(int id) {
  const int league = _world.players.Get(id).League;
  if (league == 0) return GameError(LeagueErrors::NotInLeague);
  // The highest id is the running period; GiveChest counts only lower ones as ended.
  const auto period = _world.database.Get<int>("SELECT max(id) FROM league_period");
  const auto places = RankedPlaces(_world.database, period.value_or(0), league);
  if (places.empty()) return GameError(LeagueErrors::NoRankings);
  return GameAnswer(
      Data::LeagueRankingData{RanksOf(places), RisingPlaces(league), FallingPlaces(league)});
}

// The running period is left out, as its ranks can still change. The order by period matters
// twice: `ended.back()` is the newest place, and its chest is added last and so sets the look.
HttpResponse LeagueApi::GiveChest(int id) {
  const auto ended = _world.database.Read<LeaguePlace>(
      "league_place WHERE user_id = ? AND NOT is_claimed AND "
      "period < (SELECT max(id) FROM league_period) ORDER BY period",
      id);
  if (ended.empty()) return GameError(LeagueErrors::NoReward);
  Player player = _world.players.Get(id);
  // How the last period has ended, and what all have brought since the last visit.
  const LeaguePlace& last = ended.back();
  LeagueReward chest;
  std::vector<LeaderboardData> ranks;
  for (const LeaguePlace& place : ended) {
    // Each turn replaces the ranks, so after the loop they are those of the newest ended period,
    // which the answer shows.
    ranks = RanksOf(RankedPlaces(_world.database, place.Period, place.League));
    Add(ChestOf(std::ranges::find(ranks, id, &LeaderboardData::UserId)->Ranking), chest);
  }
  // Marks only up to the newest period that was read. With places in 4 and 6 while 7 runs, both
  // are marked, and 7 stays open for a later claim.
  _world.database.Run("UPDATE league_place SET is_claimed = 1 WHERE user_id = ? AND period <= ?",
                      id, last.Period);
  _world.players.Give(player, chest, _world.Now());
  _world.players.TellOfChange(id);
  // The limits for rising and falling belong to the league that the player was in, while NewLeague
  // comes from the player's own record.
  return GameAnswer(
      Data::LeagueRewardClaimResponse{.Rewards = {chest},
                                      .Leaderboard = std::move(ranks),
                                      .PreviousLeague = static_cast<Data::ELeague>(last.League),
                                      .NewLeague = static_cast<Data::ELeague>(player.League),
                                      .Promotion = RisingPlaces(last.League),
                                      .Demotion = FallingPlaces(last.League),
                                      .LeagueId = last.Period,
                                      .LeaderboardId = last.League});
}

}  // namespace Glintara::Servers
