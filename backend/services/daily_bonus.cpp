#include "backend/services/daily_bonus.h"

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "core/json/record_json.h"
#include "game/match3/moves/booster_type.h"

namespace Glintara::Servers {

namespace {

constexpr auto Lightning = Core::Match3::EBoosterType::Lightning;
constexpr int DaysAway = 7;

const std::array<Reward, 7> Week{{{.Coins = 50},
                                  {.Boosters = {{Lightning, 1}}},
                                  {.Coins = 100},
                                  {.HasStreak = true},
                                  {.Coins = 150},
                                  {.Boosters = {{Lightning, 2}}},
                                  {.Boosters = {{Lightning, 3}}, .Coins = 300, .HasStreak = true}}};
const Reward WelcomeBack{.Boosters = {{Lightning, 2}}, .Coins = 200};

struct Answer {
  int days = 0;
  std::optional<Reward> today;
  std::optional<Reward> welcome_back;

  static void Members(auto& r, auto&& member) {
    std::vector<std::vector<RewardItem>> week;
    for (const Reward& reward : Week) week.push_back(ItemsOf(reward));
    member("error", 0);
    member("d", r.days);
    member("s", "new");
    member("l", week);
    member("t", r.today);
    member("r", r.welcome_back);
  }
};

}  // namespace

std::string GiveDailyBonus(World& world, int id) {
  Player player = world.players.Get(id);
  const std::int64_t today = player.DayOf(world.Now());
  Answer answer{.days = player.BonusDays};
  if (today > player.LastBonusDay.value_or(0)) {
    answer.today = Week[static_cast<std::size_t>(player.BonusDays) % Week.size()];
    if (today - player.LastBonusDay.value_or(today) >= DaysAway) answer.welcome_back = WelcomeBack;
    ++player.BonusDays;
    player.LastBonusDay = today;
    world.players.Give(player, *answer.today, world.Now());
    if (answer.welcome_back) world.players.Give(player, WelcomeBack, world.Now());
    world.players.TellOfChange(id);
  }
  return Qorvel::ToJson(answer);
}

}  // namespace Glintara::Servers
