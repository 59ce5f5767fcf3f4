/*
 * Closes the popup with one of two answers: the play button gives `Play`, while the close button
 * and the signal that leads to the shop both give `Exit`. The listeners last until the popup is
 * disabled, and `OnEnable` connects them again.
 */
#include "game/boosters/booster_selection.h"

#include "core/signals/signal_bus.h"
#include "engine/stage/objects/layout_tag.h"
#include "game/shell/signals/lobby_signals.h"

namespace Glintara::Views::Popup {

using namespace Engine;

const LayoutTag<BoosterSelection> Tag("BoosterSelection");

void BoosterSelection::OnEnable() {
  UntilDisabled() += _play->OnClick([this] { Dismiss(BoosterSelectionAnswer::Play); });
  const auto exit = [this] { Dismiss(BoosterSelectionAnswer::Exit); };
  UntilDisabled() += _close->OnClick(exit);
  using Pennoro::Core::Signals::SignalBus;
  UntilDisabled() += SignalBus::Get<Config::BoostersToShopSignal>().AddListener(exit);
}

}  // namespace Glintara::Views::Popup
