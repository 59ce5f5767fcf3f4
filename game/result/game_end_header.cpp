/*
 * Keeps the trophy and coin counters on the result screen up to date and sends pictures flying to
 * them. The counters show what UserUISystem holds, not the final balance. Collect starts a flight
 * and emits AnimationLandedSignal from its callback; the texts change when a UserUIChangeSignal
 * arrives.
 */
#include "game/result/game_end_header.h"

#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "game/shell/systems/user_ui_system.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;
using Config::EEffectType;
using Pennoro::Core::Signals::SignalBus;

const LayoutTag<GameEndHeader> Tag("GameEndHeader");

void GameEndHeader::Bind(Fields& fields) {
  fields.Child("Trophies", _trophies);
  fields.Child("Coins", _coins);
  fields.Child("TrophyIcon", _trophy_icon);
  fields.Child("CoinIcon", _coin_icon);
  fields.Child("Flights", _flights);
}

void GameEndHeader::OnEnable() {
  ShowCounters();
  // The signal reports changes only, so the counters are filled once before listening. Its type is
  // ignored, because ShowCounters sets both texts.
  UntilDisabled() += SignalBus::Get<Config::UserUIChangeSignal>().AddListener(
      [this](EEffectType) { ShowCounters(); });
}

void GameEndHeader::ShowCounters() {
  const auto& shown = Systems::UserUISystem::Current();
  _trophies->SetText(Qorvel::Core::ToText(shown.Trophy()));
  _coins->SetText(Qorvel::Core::ToText(shown.Coin()));
}

void GameEndHeader::Collect(EEffectType reward, const Object& from) {
  const bool is_coin = reward == EEffectType::Coin;
  // Whatever is not a coin flies as a trophy. The callback captures the reward by value and not
  // the header, so it doesn't depend on this object.
  _flights->Fly(from.Position(), is_coin ? *_coin_icon : *_trophy_icon,
                {.picture = is_coin ? "fly_coin" : "fly_trophy",
                 .count = Systems::ShownCounter::EmissionCount,
                 .over = 0.5s,
                 .life = 1s,
                 .size = 72,
                 .distance = {60, 180},
                 .approach = Ease::InQuad},
                [reward] { SignalBus::Get<Config::AnimationLandedSignal>().Emit(reward); });
}

}  // namespace Glintara::Views::Game
