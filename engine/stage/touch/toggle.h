#pragma once

#include <functional>

#include "engine/runtime/listeners.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/tweens/tween.h"

namespace Engine {

/// Makes a button a switch: `<Button with="Toggle">`. Of its children, `On` and `Off` are seen only
/// in that state, and `Knob` slides to the other side. Each may be missing. Another tap right after
/// it has been switched only clicks.
class Toggle final : public Component {
 public:
  /// Switches at once, and calls no listener.
  void SetOn(bool is_on);

  /// Called when the player has switched it.
  Handle OnToggle(std::function<void(bool is_on)> action) {
    return _toggled.Add(std::move(action));
  }

 protected:
  void Bind(Fields& fields) override;
  void OnCreate() override;

 private:
  void Switch();
  void ShowState();
  float KnobPlace() const { return _is_on ? -_knob_when_off : _knob_when_off; }

  bool _is_on = false;
  Listeners<bool> _toggled;

  Ref<Object> _on;
  Ref<Object> _off;
  Ref<Object> _knob;
  float _knob_when_off = 0;
  Tween _slide;
  Tween _rest;
};

}  // namespace Engine
