#include "backend/services/league_api.h"

#include <algorithm>

#include "backend/services/game_answers.h"
#include "backend/world/league.h"
#include "game/match3/moves/booster_type.h"
#include "game/protocol/messages/league_errors.h"

namespace Glintara::Servers {

using Engine::HttpResponse;
using Network::Rest::LeagueErrors;

namespace {

struct Rank {
  int User = 0;
  int Place = 0;
  std::string Name;
  int Batteries = 0;

  static void Members(auto& r, auto&& member) {
    member("i", r.User);
    member("r", r.Place);
    member("n", r.Name);
    member("s", r.Batteries);
  }
};

std::vector<Rank> RanksOf(const std::vector<LeaguePlace>& places) {
  std::vector<Rank> ranks;
  for (const LeaguePlace& place : places) {
    ranks.push_back(
        {place.UserId, static_cast<int>(ranks.size()) + 1, place.Name, place.Batteries});
  }
  return ranks;
}

Reward ChestOf(int place) {
  using enum Core::Match3::EBoosterType;
  if (place == 1) return {.Boosters = {{Lightning, 2}}, .Coins = 500, .Chest = 4};
  if (place == 2) return {.Boosters = {{Ivy, 1}}, .Coins = 300, .Chest = 3};
  if (place == 3) return {.Coins = 150, .Chest = 2};
  if (place <= 10) return {.Coins = 100, .Chest = 1};
  return {.Coins = 50, .Chest = 0};
}

struct Rankings {
  int League = 0;
  std::vector<Rank> Ranks;

  static void Members(auto& r, auto&& member) {
    member("error", 0);
    member("l", r.Ranks);
    member("p", RisingPlaces(r.League));
    member("d", FallingPlaces(r.League));
  }
};

/// What players see of a chest before they get it.
struct ChestContent {
  int Place = 0;
  int Chest = 0;
  std::vector<RewardItem> Items;

  static void Members(auto& r, auto&& member) {
    member("r", r.Place);
    member("c", r.Chest);
    member("b", r.Items);
  }
};

ListAnswer<ChestContent> DescribeChests() {
  ListAnswer<ChestContent> answer;
  for (int place = 1; place <= LeaguePlaces; ++place) {
    const Reward chest = ChestOf(place);
    answer.List.push_back({place, *chest.Chest, ItemsOf(chest)});
  }
  return answer;
}

/// How the last period has ended for a player, and what all have brought since the last visit.
struct LeagueEnd {
  LeaguePlace Place;
  Reward Chest;
  std::vector<Rank> Ranks;
  int NewLeague = 0;

  static void Members(auto& r, auto&& member) {
    const int league = r.Place.League;
    member("error", 0);
    member("r", std::vector{r.Chest});
    member("l", r.Ranks);
    member("o", league);
    member("n", r.NewLeague);
    member("p", RisingPlaces(league));
    member("d", FallingPlaces(league));
    member("i", r.Place.Period);
    member("g", league);
  }
};

}  // namespace

void LeagueApi::AddTo(Router& router) {
  router.On("GET", "/game/league/rankings",
            _game.ForPlayer([this](const WebCall&, int player) { return ShowRankings(player); }));
  router.On("GET", "/game/league/reward-definition",
            _game.ForPlayer([](const WebCall&, int) { return Json(200, DescribeChests()); }));
  router.On("GET", "/game/league/claim",
            _game.ForPlayer(
                _game.Once([this](const WebCall&, int player) { return GiveChest(player); })));
}

HttpResponse LeagueApi::ShowRankings(int id) {
  const int league = _world.players.Get(id).League;
  if (league == 0) return GameError(LeagueErrors::NotInLeague);
  const auto period = _world.database.Get<int>("SELECT max(id) FROM league_period");
  const auto places = RankedPlaces(_world.database, period.value_or(0), league);
  if (places.empty()) return GameError(LeagueErrors::NoRankings);
  return Json(200, Rankings{league, RanksOf(places)});
}

HttpResponse LeagueApi::GiveChest(int id) {
  const auto ended = _world.database.Read<LeaguePlace>(
      "league_place WHERE user_id = ? AND NOT is_claimed AND "
      "period < (SELECT max(id) FROM league_period) ORDER BY period",
      id);
  if (ended.empty()) return GameError(LeagueErrors::NoReward);
  Player player = _world.players.Get(id);
  LeagueEnd end{.NewLeague = player.League};
  for (const LeaguePlace& place : ended) {
    end.Place = place;
    end.Ranks = RanksOf(RankedPlaces(_world.database, place.Period, place.League));
    end.Chest.Add(ChestOf(std::ranges::find(end.Ranks, id, &Rank::User)->Place));
  }
  _world.database.Run("UPDATE league_place SET is_claimed = 1 WHERE user_id = ? AND period <= ?",
                      id, end.Place.Period);
  _world.players.Give(player, end.Chest, _world.Now());
  _world.players.TellOfChange(id);
  return Json(200, end);
}

}  // namespace Glintara::Servers
