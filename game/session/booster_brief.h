#pragma once

#include <functional>
#include <utility>

#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "engine/stage/tweens/tween.h"
#include "game/match3/moves/booster_type_fwd.h"

namespace Glintara::Views::Game {

/// Says what a booster does while the player chooses its target. The board stays bright, and
/// everything else is veiled.
class BoosterBrief final : public Engine::Component {
 public:
  void Show(Core::Match3::EBoosterType booster);
  void Hide() { Owner().SetActive(false); }
  bool IsShown() const { return Owner().IsActive(); }

  /// The listener is called when the player decides not to use the booster.
  Engine::Handle OnCancel(std::function<void()> action) {
    return _close->OnClick(std::move(action));
  }

 private:
  Engine::Ref<Engine::Image> _light = Child("Light");
  Engine::Ref<Engine::Image> _slot = Child("Slot");
  Engine::Ref<Engine::Image> _icon = Child("Slot/Icon");
  Engine::Ref<Engine::Text> _title = Child("Title");
  Engine::Ref<Engine::Text> _text = Child("Text");
  Engine::Ref<Engine::Button> _close = Child("Close");
  Engine::Handle _breathing;
};

}  // namespace Glintara::Views::Game
