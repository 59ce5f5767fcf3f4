/*
 * Turns the result of a duel into coins, trophies, batteries, episodes and a league place.
 * BookResult does it all in one booking on a copy of the player, which the helpers change one
 * after another and which is saved at the end. A challenge counts as a game, but brings no prizes
 * or losses.
 */
#include "backend/duels/prizes.h"

#include <algorithm>
#include <utility>

#include "backend/world/boosters.h"
#include "backend/world/episodes.h"

namespace Glintara::Servers {

namespace {

// The third win in a row is doubled, and as the streak stays at 3, so is each further one until a
// loss.
constexpr int MostWinsInARow = 3;

void SpendBoosters(World& world, const DuelResult& result) {
  const Data::ChosenBoosters& boosters = result.Boosters;
  for (const auto booster : {boosters.Attack, boosters.Score, boosters.Defence}) {
    // Free boosters are never used up, so there is no stock to reduce.
    if (FindBooster(booster)->IsFree) continue;
    world.database.Run(
        "UPDATE stock SET amount = amount - 1 WHERE user_uid = ? AND booster = ? AND amount > 0",
        result.Player, booster);
  }
}

void Win(Player& player, Leagues& leagues, Prize& prize, std::int64_t now) {
  player.Streak = std::min(player.Streak + 1, MostWinsInARow);
  const bool is_doubled = player.Streak == MostWinsInARow || player.StreakUntil > now;
  const int multiplier = is_doubled ? BasePrizes::StreakMultiplier : 1;
  player.Coins += BasePrizes::Coins * multiplier;
  player.Trophies = std::min(player.Trophies + BasePrizes::Trophies * multiplier, MostTrophies);
  // Empty for players without a league: BookResult puts a 0 in beforehand for the others.
  if (!prize.Batteries) return;
  prize.Batteries =
      BasePrizes::Batteries * multiplier * Leagues::Multipliers.at(player.MultiplierIndex);
  leagues.AddBatteries(player, *prize.Batteries);
  // Raised only after the batteries are counted: a first win counts once, the next one twice, and
  // from the fifth on it is five times.
  player.MultiplierIndex =
      std::min<int>(player.MultiplierIndex + 1, Leagues::Multipliers.size() - 1);
}

void Lose(Player& player) {
  player.Streak = 0;
  // Keeps the old index for the offer to buy it back. An index of 0 leaves no offer.
  player.LostMultiplierIndex = std::exchange(player.MultiplierIndex, 0);
  if (player.Trophies == MostTrophies) return;
  player.Trophies = std::max(player.Trophies - BasePrizes::LostTrophies, 0);
}

/// Takes the player to the next episode if there are enough trophies for it, and returns its
/// number. Players never go back to an earlier one.
std::optional<int> Advance(World& world, Player& player) {
  const int next = player.Episode + 1;
  if (next >= std::ssize(Episodes) || player.Trophies < Episodes[next].FirstTrophies) return {};
  const Episode& episode = Episodes[next];
  player.Episode = next;
  player.Coins += episode.Coins;
  for (const auto booster : {episode.AttackBooster, episode.ScoreBooster}) {
    world.players.AddBoosters(player.Id, booster, BoostersOfAnEpisode);
  }
  return next;
}

}  // namespace

Prize BookResult(World& world, Leagues& leagues, const DuelResult& result) {
  Prize prize;
  world.database.Book([&] {
    Player player = world.players.Get(result.Player);
    ++player.Games;
    // Has to come before Lose, which may set a new offer.
    player.LostMultiplierIndex = 0;
    SpendBoosters(world, result);
    if (!result.IsChallenge) {
      if (player.League > 0) prize.Batteries = 0;
      result.HasWon ? Win(player, leagues, prize, world.Now()) : Lose(player);
      prize.Episode = Advance(world, player);
      // Checked after the win is booked, so the win that leads into the league brings no batteries
      // itself.
      prize.HasJoinedLeague =
          player.League == 0 && player.Trophies == MostTrophies && leagues.AreOpen();
      if (prize.HasJoinedLeague) leagues.Join(player);
    }
    world.players.Save(player);
  });
  return prize;
}

}  // namespace Glintara::Servers
