/*
 * Turns server state into the messages that tell a client about its account, its league and its
 * episode. Each function fills one response from the current values and changes nothing itself, so
 * a caller applies a change first and describes it afterwards. The account and change messages
 * share two helpers, one for the booster list and one for the streak's remaining time, so that
 * both report these alike.
 */
#include "backend/duels/account_messages.h"

#include <algorithm>
#include <utility>

#include "backend/duels/prizes.h"
#include "backend/world/episodes.h"

namespace Glintara::Servers {

using namespace Network::Socket::Response;

namespace {

UserInventory InventoryOf(World& world, int player) {
  UserInventory inventory;
  // Creates the list even for a player without boosters, so the client gets an empty list and not
  // a missing one.
  auto& boosters = inventory.Boosters.emplace();
  for (const Stock& stock : world.players.Boosters(player)) {
    boosters.push_back({static_cast<int>(stock.Booster), stock.Amount});
  }
  return inventory;
}

// Turns the stored end of the streak into time left, never below 0: with an end at 1000, the
// result is 60 at 940 and 0 at 1060.
std::int64_t StreakTimeOf(const World& world, const Player& player) {
  return std::max<std::int64_t>(0, player.StreakUntil - world.Now());
}

}  // namespace

AuthenticateResponse DescribeAccount(World& world, int id) {
  const Player player = world.players.Get(id);
  AuthenticateResponse account;
  account.Name = player.Name;
  account.Coins = player.Coins;
  account.Trophy = player.Trophies;
  account.StreakModeProgress = player.Streak;
  account.RemainingSecondsForEndOfStreak = StreakTimeOf(world, player);
  account.Inventory = InventoryOf(world, id);
  account.EpisodeIndex = player.Episode;
  account.GameCount = player.Games;
  return account;
}

UserInfoChangeResponse DescribeChange(World& world, int id) {
  const Player player = world.players.Get(id);
  UserInfoChangeResponse change;
  change.Coins = player.Coins;
  change.Trophies = player.Trophies;
  change.Inventory = InventoryOf(world, id);
  change.StreakModeProgress = player.Streak;
  change.RemainingSecondsForEndOfStreak = StreakTimeOf(world, player);
  change.EpisodeIndex = player.Episode;
  return change;
}

LeagueInfoResponse DescribeLeague(const Leagues& leagues, const Player& player) {
  LeagueInfoResponse league;
  league.LeagueName = Leagues::NameOf(player.League);
  league.RemainingTimeInSeconds = leagues.RemainingTime();
  league.Multipliers = std::vector<int>(Leagues::Multipliers.begin(), Leagues::Multipliers.end());
  league.MultiplierIndex = player.MultiplierIndex;
  // This is the id of the league now running, while `GroupId` and the name both come from the
  // player's own `League` value. The two numbers must not be swapped.
  league.LeagueId = leagues.Current().Id;
  league.GroupId = player.League;
  league.LeagueDuration = Leagues::Duration;
  league.LeaderboardCapacity = LeaguePlaces;
  return league;
}

SaveMultiplierResponse DescribeOffer(int lost_multiplier_index) {
  SaveMultiplierResponse offer;
  // The index and the price must come from the same lost multiplier, or the client would show a
  // cost that belongs to another one.
  offer.OldMultiplierIndex = lost_multiplier_index;
  offer.Cost = BasePrizes::CostOfMultiplier(lost_multiplier_index);
  return offer;
}

LeagueClosedResponse DescribeBreak(const Leagues& leagues) {
  LeagueClosedResponse closed;
  closed.RemainingTime = leagues.RemainingBreak();
  return closed;
}

EpisodeIncreasedResponse DescribeEpisode(int number) {
  const Episode& episode = Episodes.at(number);
  EpisodeIncreasedResponse increase;
  increase.CoinsWon = episode.Coins;
  increase.AttackBoosterWon = episode.AttackBooster;
  increase.ScoreBoosterWon = episode.ScoreBooster;
  increase.NewEpisode = number;
  return increase;
}

}  // namespace Glintara::Servers
