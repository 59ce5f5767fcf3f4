#pragma once

#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "framework/screens/popup_with_answer.h"
#include "game/boosters/time_left.h"

namespace Glintara::Views::Popup {

enum class BoosterSelectionAnswer { Play, Exit };

/// "Popup - Booster Selection" lets the player choose boosters before a match. The `BoostersModel`
/// has the choice.
class BoosterSelection final : public Qtr::Popups::PopupWithAnswer<BoosterSelectionAnswer> {
 public:
  /// For a choice that has to be made before `end`: see `TimeLeft`.
  void ShowTimeLeft(Engine::Seconds end) { _time_left->Run(end); }

 protected:
  void OnEnable() override;

 private:
  Engine::Ref<Engine::Button> _play = Child("Play");
  Engine::Ref<Engine::Button> _close = Child("Close");
  Engine::Ref<TimeLeft> _time_left = Child("TimeLeft");
};

}  // namespace Glintara::Views::Popup
