#pragma once

#include <string>

#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "framework/screens/popup_with_answer.h"

namespace Glintara::Views::Popup {

enum class BoosterSelectionAnswer { Play, Exit };

/// "Popup - Booster Selection" lets the player choose boosters before a match. The `BoostersModel`
/// has the choice.
class BoosterSelection final : public Qtr::Popups::PopupWithAnswer<BoosterSelectionAnswer> {
 public:
  /// The seconds that are left for the choice, when it has a time limit.
  void ShowTimeLeft(const std::string& seconds);

 protected:
  void Bind(Engine::Fields& fields) override;
  void OnEnable() override;

 private:
  Engine::Ref<Engine::Button> _play = Child("Play");
  Engine::Ref<Engine::Button> _close = Child("Close");
  Engine::Ref<Engine::Object> _time_left;
  Engine::Ref<Engine::Text> _seconds;
};

}  // namespace Glintara::Views::Popup
