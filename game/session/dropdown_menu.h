#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "engine/stage/touch/touch_area.h"
#include "engine/stage/tweens/tween.h"

namespace Glintara::Views::Game {

/// The menu of a match, which goes on meanwhile: players can leave it, switch what they hear
/// and feel, and write to us. A tap beside the buttons closes it.
class DropdownMenu final : public Engine::Component {
 public:
  void Show();
  Engine::Tween Hide();
  bool IsShown() const { return Owner().IsActive(); }

  Engine::Handle OnLeave(std::function<void()> action) { return _left.Add(std::move(action)); }

 protected:
  void Bind(Engine::Fields& fields) override;
  void OnCreate() override;
  void OnEnable() override;

 private:
  Engine::Task<> WriteToUs();
  /// The other buttons come out of the first one, and each can be tapped when it is there.
  void UnfoldButtons();

  Engine::Ref<Engine::CanvasGroup> _all;
  Engine::Ref<Engine::TouchArea> _outside = Child("Outside");
  Engine::Ref<Engine::Button> _close = Child("Close");
  Engine::Ref<Engine::Button> _leave = Child("Leave");
  Engine::Ref<Engine::Button> _feedback = Child("Feedback");
  std::vector<Engine::Ref<Engine::Button>> _buttons = Child("Panel");
  std::vector<float> _places;  // of the buttons, from the top

  Engine::Listeners<> _left;
  Engine::Handle _motion;
};

}  // namespace Glintara::Views::Game
