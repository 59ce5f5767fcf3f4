/*
 * Shows the rewards of a match in order, trophies or batteries first and coins after them, each
 * awaited before the next begins. The server's battery count may arrive late; then the coins go
 * first, in the middle, and make room once it is there.
 */
#include "game/result/rewards_view.h"

#include "core/signals/signal_bus.h"
#include "engine/runtime/waits.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tween.h"
#include "game/shell/models/league_model.h"
#include "game/shell/signals/player_signals.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<RewardsView> Tag("RewardsView");

namespace {

/// Takes over how many batteries the server has counted. False until its message about them is
/// there.
bool TakeServersCount(MatchReward& batteries) {
  // A result is consumed when it is read, so after a true this must not be asked again for the
  // same match.
  const auto win = Data::LeagueModel::Current().TryConsumeWinResult();
  if (win) batteries.SetTotal(win->BatteryChange);
  return win.has_value();
}

void Fly(EEffectType type, const CurrencyView& from) {
  Pennoro::Core::Signals::SignalBus::Get<Config::PlayCurrencyAnimationSignal>().Emit(
      type, from.Icon().Position());
}

}  // namespace

// Taken by value, so the rewards live as long as the coroutine and can be corrected and captured
// across its waits.
Task<> RewardsView::Show(MatchRewards rewards) {
  if (!rewards.Trophies && !rewards.Coins) co_return;  // a loss that costs nothing
  Owner().SetActive(true);
  // Coins are set for a win and never for a loss, so they tell the two apart.
  _title->SetKey(rewards.Coins ? "Lobby/you_earn" : "Lobby/you_lost");
  Object& coins = _coins->Owner();
  const float place_of_coins = coins.AnchoredPosition().x;
  bool has_to_wait = false;
  if (rewards.Trophies) {
    // Without coins, the trophies stand alone in the middle of the coins' row.
    if (!rewards.Coins) _trophies->Owner().SetAnchoredPosition({0, coins.AnchoredPosition().y});
    co_await _trophies->Show("icon_trophy", *rewards.Trophies);
    // A loss has a total below 0, and nothing flies.
    if (rewards.Trophies->Total() > 0) Fly(EEffectType::Trophy, *_trophies);
  } else if (rewards.Batteries && TakeServersCount(*rewards.Batteries)) {
    co_await _trophies->Show("icon_battery", *rewards.Batteries);
  } else {
    // Also reached when there are no batteries at all; then the coins stay in the middle and
    // nothing is awaited.
    has_to_wait = rewards.Batteries.has_value();
    coins.SetAnchoredPosition({0, coins.AnchoredPosition().y});
  }
  if (!rewards.Coins) co_return;
  co_await _coins->Show("icon_coin", *rewards.Coins);
  Fly(EEffectType::Coin, *_coins);

  if (!has_to_wait) co_return;
  // The check itself stores the server's total, so the batteries are ready once the wait ends.
  co_await Until([&] { return TakeServersCount(*rewards.Batteries); });
  // Not awaited: the coins slide back while the batteries are already being counted.
  Tween::MoveAnchoredX(coins, place_of_coins, 0.25s);
  co_await _trophies->Show("icon_battery", *rewards.Batteries);
}

}  // namespace Glintara::Views::Game
