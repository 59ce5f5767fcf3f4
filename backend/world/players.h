#pragma once

#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "backend/world/database.h"
#include "backend/world/player.h"
#include "backend/world/reward.h"
#include "engine/runtime/listeners.h"

namespace Glintara::Servers {

/// Everybody who plays, and what they own. A booking is one `Database::Book` around the calls that
/// belong together:
///
///     database.Book([&] {
///       Player player = players.Get(id);
///       player.Coins -= price;
///       players.Save(player);
///       players.AddBoosters(id, booster, 1);
///       players.TellOfChange(id);
///     });
class Players {
 public:
  /// A new store begins with four players.
  Players(Database& database, std::int64_t now);

  std::optional<Player> Find(int id);
  std::optional<Player> FindSocial(std::string_view social_id);
  /// All players with a social login are friends of each other.
  std::vector<Player> FriendsOf(int id);
  bool AreFriends(int id, std::int64_t other);
  /// Throws when there is no such player.
  Player Get(int id);
  void Save(const Player& player) { _database.Write("player", player); }

  /// Adds a player with a name like "Guest1000".
  Player AddGuest(std::int64_t now);

  /// What the player owns, by kind.
  std::vector<Stock> Boosters(int id);
  void AddBoosters(int id, Core::Match3::EBoosterType booster, int amount);
  /// Adds to the player in the caller's hands and saves that: a row read here would be an older
  /// one.
  void Give(Player& player, const Reward& reward, std::int64_t now);

  /// The listener hears of each player whose belongings have changed, as soon as that is booked.
  Engine::Handle OnChange(std::function<void(int id)> listener) {
    return _changed.Add(std::move(listener));
  }
  void TellOfChange(int id) {
    _database.AfterBooking([this, id] { _changed.Call(id); });
  }

 private:
  void AddFirstPlayers(std::int64_t now);

  Database& _database;
  Engine::Listeners<int> _changed;
};

}  // namespace Glintara::Servers
