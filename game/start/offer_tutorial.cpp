/*
 * Shows a popup and, if the player chooses its action, marks the session as a tutorial before
 * asking for the game scene.
 */
#include "game/start/offer_tutorial.h"

#include "core/signals/signal_bus.h"
#include "engine/storage/texts.h"
#include "framework/screens/popup_system.h"
#include "game/duel/game_manager.h"
#include "game/shell/info_popup.h"
#include "game/shell/signals/scene_signals.h"

namespace Glintara::Tasks {

Engine::Task<> OfferTutorial() {
  using namespace Views::Popup;
  auto& texts = Engine::Texts::Current();
  const auto offer =
      co_await ShowInfo({.Title = texts.Get("Popups/show_tutorial_title"),
                         .Description = texts.Get("Popups/show_tutorial_desc"),
                         .ActionButtonText = texts.Get("Popups/show_tutorial_action")},
                        Qtr::Popups::Replacing);
  // Without a popup, or with any other answer, nothing changes.
  if (!offer || co_await offer->Answer() != InfoAnswer::Action) co_return;
  // Comes before the signal, so that whoever hears it finds the session marked.
  Data::GameManager::Current().SetSessionAsTutorial();
  Pennoro::Core::Signals::SignalBus::Get<Config::ChangeSceneSignal>().Emit(Scenes::Game);
}

}  // namespace Glintara::Tasks
