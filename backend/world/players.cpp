/*
 * Keeps players and their boosters in the `player` and `stock` tables, and sets up four players in
 * a new store. Reads come back as copies, so a change to a `Player` reaches the table only through
 * `Save`. Steps that belong together run inside one booking; `Give` and `AddBoosters` open none
 * themselves and leave that to their caller.
 */
#include "backend/world/players.h"

#include <algorithm>
#include <stdexcept>
#include <string>

#include "game/match3/moves/booster_type.h"

namespace Glintara::Servers {

using Core::Match3::EBoosterType;

namespace {

constexpr int FirstGuest = 1000;

std::optional<Player> FirstOf(std::vector<Player> players) {
  if (players.empty()) return {};
  return std::move(players.front());
}

}  // namespace

Players::Players(Database& database, std::int64_t now) : _database(database) {
  database.Book([&] {
    // Player 101 stands for all four: while it is there, none of them is added again.
    if (!Find(101)) AddFirstPlayers(now);
  });
}

std::optional<Player> Players::Find(int id) {
  return FirstOf(_database.Read<Player>("player WHERE user_uid = ?", id));
}

std::optional<Player> Players::FindSocial(std::string_view social_id) {
  return FirstOf(_database.Read<Player>("player WHERE social_id = ?", social_id));
}

std::vector<Player> Players::FriendsOf(int id) {
  // For a player without a social login the subquery is NULL, so no row matches and the list is
  // empty.
  return _database.Read<Player>(
      "player WHERE social_id IS NOT NULL AND user_uid <> ?1 AND "
      "(SELECT social_id FROM player WHERE user_uid = ?1) IS NOT NULL ORDER BY user_uid",
      id);
}

bool Players::AreFriends(int id, std::int64_t other) {
  // Two different rows must match, so nobody is their own friend: the same id twice counts 1.
  return _database.Get<int>(
             "SELECT count(*) FROM player WHERE user_uid IN (?, ?) AND social_id IS NOT NULL", id,
             other) == 2;
}

Player Players::Get(int id) {
  auto player = Find(id);
  if (!player) throw std::runtime_error("There is no player " + std::to_string(id));
  return *std::move(player);
}

Player Players::AddGuest(std::int64_t now) {
  Player guest{.Coins = 500, .InstalledAt = now};
  _database.Book([&] {
    // With only 101 to 104 in the table, max + 1 is 105 and the first guest becomes 1000, the next
    // 1001. An empty table would give NULL here, which the constructor's first players prevent.
    guest.Id = std::max(FirstGuest, *_database.Get<int>("SELECT max(user_uid) + 1 FROM player"));
    guest.Name = "Guest" + std::to_string(guest.Id);
    Save(guest);
    AddBoosters(guest.Id, EBoosterType::Lightning, 3);
  });
  return guest;
}

std::vector<Stock> Players::Boosters(int id) {
  return _database.Read<Stock>("stock WHERE user_uid = ? AND amount > 0 ORDER BY booster", id);
}

void Players::AddBoosters(int id, EBoosterType booster, int amount) {
  // The row must exist before the update can add to it; an existing one keeps its amount. A
  // negative amount takes away, and the table's CHECK refuses a result below 0.
  _database.Run("INSERT OR IGNORE INTO stock VALUES (?, ?, 0)", id, booster);
  _database.Run("UPDATE stock SET amount = amount + ? WHERE user_uid = ? AND booster = ?", amount,
                id, booster);
}

void Players::Give(Player& player, const Reward& reward, std::int64_t now) {
  constexpr std::int64_t StreakTime = 30 * 60;
  player.Coins += reward.CoinAward;
  // Time still running is extended: 600 seconds left become 2400, while a streak that is over gets
  // 1800 from now.
  if (reward.IsStreakMode) player.StreakUntil = std::max(player.StreakUntil, now) + StreakTime;
  Save(player);
  for (const auto& [booster, count] : reward.BoosterRewards) AddBoosters(player.Id, booster, count);
}

void Players::AddFirstPlayers(std::int64_t now) {
  using enum EBoosterType;
  const auto add = [&](Player player, const std::vector<Data::BoosterReward>& boosters) {
    player.InstalledAt = now;
    player.FirstLoginAt = now;
    player.LastBonusDay = player.DayOf(now);
    player.IsAttachRewarded = true;
    Save(player);
    for (const auto& [booster, count] : boosters) AddBoosters(player.Id, booster, count);
  };
  add({.Id = 101,
       .Name = "Mira",
       .SocialId = "mira",
       .Coins = 1500,
       .Trophies = 45,
       .Games = 12,
       .Streak = 2},
      {{Lightning, 3}});
  add({.Id = 102,
       .Name = "Élodie",
       .SocialId = "elodie",
       .Coins = 820,
       .Trophies = 60,
       .Episode = 1,
       .Games = 20},
      {{Ivy, 2}, {Lightning, 3}, {LineBomb, 1}});
  add({.Id = 103,
       .Name = "Noah Birch",
       .SocialId = "noah",
       .Coins = 5000,
       .Trophies = 500,
       .Episode = 2,
       .Games = 140,
       .Streak = 3,
       .League = 1,
       .MultiplierIndex = 1},
      {{Mine, 4}, {SlingShot, 2}, {Meteor, 5}});
  add({.Id = 104,
       .Name = "Sam",
       .SocialId = "sam",
       .Coins = 300,
       .Trophies = 495,
       .Episode = 2,
       .Games = 90},
      {{Triceratops, 1}});
}

}  // namespace Glintara::Servers
