/*
 * Carries out commands that change a running world: `ahead` moves its time, `set` changes one
 * player. Column names are matched against `Player::Members`, so a column listed there can be
 * named, except the id; boosters, batteries and absence have words of their own. All pairs of one
 * `set` share a booking, and the change is told once for all of them.
 */
#include "backend/world/steer_world.h"

#include <concepts>
#include <optional>
#include <string_view>

#include "backend/world/league.h"
#include "engine/runtime/plain_text.h"

namespace Glintara::Servers {

namespace {

template <std::integral T>
bool Read(std::string_view text, T& value) {
  const auto number = Engine::ToNumber<std::int64_t>(text);
  if (number) value = static_cast<T>(*number);
  return number.has_value();
}
bool Read(std::string_view text, std::string& value) {
  value = text;
  return true;
}
template <class T>
bool Read(std::string_view text, std::optional<T>& value) {
  // Text that is no number leaves 0 in the optional, but the false result keeps the player from
  // being saved.
  return Read(text, value.emplace());
}

/// Sets a column of the player. False when there is no such column, or it can't hold this value.
bool Set(Player& player, std::string_view column, std::string_view text) {
  bool is_set = false;
  Player::Members(player, [&](std::string_view name, auto& value) {
    if (name == column) is_set = Read(text, value);
  });
  return is_set;
}

void SetBatteries(World& world, const Player& player, int batteries) {
  const auto period = world.database.Get<int>("SELECT max(id) FROM league_period");
  // This replaces the player's whole row in the newest period, so `IsClaimed` is false again.
  TakePlace(world.database, {.Period = period.value_or(0),
                             .League = player.League,
                             .UserId = player.Id,
                             .Name = player.Name,
                             .Batteries = batteries});
}

bool Set(World& world, int id, const std::string& what, const std::string& text) {
  constexpr std::string_view Booster = "booster-";
  Player player = world.players.Get(id);
  int number = 0;
  if (what.starts_with(Booster)) {
    int booster = 0;
    if (!Read(what.substr(Booster.size()), booster) || !Read(text, number)) return false;
    world.database.Write("stock",
                         Stock{id, static_cast<Core::Match3::EBoosterType>(booster), number});
  } else if (what == "batteries") {
    if (!Read(text, number)) return false;
    SetBatteries(world, player, number);
  } else if (what == "away") {
    if (!Read(text, number)) return false;
    // `away 8` on day 20000 makes 19992 the day of the last bonus.
    player.LastBonusDay = player.DayOf(world.Now()) - number;
    world.players.Save(player);
  } else {
    // Saving under another id would write another player's row.
    if (what == "user_uid" || !Set(player, what, text)) return false;
    world.players.Save(player);
  }
  return true;
}

}  // namespace

bool SteerWorld(World& world, const std::vector<std::string>& words) {
  int number = 0;
  if (words.size() == 2 && words[0] == "ahead" && Read(words[1], number)) {
    world.ahead += std::chrono::seconds(number);
    return true;
  }
  if (words.size() < 4 || words.size() % 2 != 0 || words[0] != "set" || !Read(words[1], number) ||
      !world.players.Find(number)) {
    return false;
  }
  bool is_set = true;
  world.database.Book([&] {
    for (std::size_t i = 2; i < words.size(); i += 2) {
      // `&=` still carries out the pairs after one that returns false, and those that worked stay
      // booked. Each call reads the player anew and so sees what the pair before has saved.
      is_set &= Set(world, number, words[i], words[i + 1]);
    }
    world.players.TellOfChange(number);
  });
  return is_set;
}

}  // namespace Glintara::Servers
