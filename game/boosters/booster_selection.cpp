#include "game/boosters/booster_selection.h"

#include "core/signals/signal_bus.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/tweens/tween.h"
#include "game/shell/signals/lobby_signals.h"

namespace Glintara::Views::Popup {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<BoosterSelection> Tag("BoosterSelection");

void BoosterSelection::Bind(Fields& fields) {
  fields.OptionalChild("TimeLeft", _time_left);
  fields.OptionalChild("Seconds", _seconds);
}

void BoosterSelection::ShowTimeLeft(const std::string& seconds) {
  if (!_time_left->IsActive()) {
    _time_left->SetActive(true);
    _time_left->SetScale(0);
    Tween::Scale(*_time_left, 1, 0.25s).SetEase(Ease::OutBack);
  }
  _seconds->SetText(seconds);
}

void BoosterSelection::OnEnable() {
  UntilDisabled() += _play->OnClick([this] { Dismiss(BoosterSelectionAnswer::Play); });
  const auto exit = [this] { Dismiss(BoosterSelectionAnswer::Exit); };
  UntilDisabled() += _close->OnClick(exit);
  using Pennoro::Core::Signals::SignalBus;
  UntilDisabled() += SignalBus::Get<Config::BoostersToShopSignal>().AddListener(exit);
}

}  // namespace Glintara::Views::Popup
