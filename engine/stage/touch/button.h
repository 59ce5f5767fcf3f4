#pragma once

#include <functional>
#include <string>

#include "engine/runtime/listeners.h"
#include "engine/runtime/task.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/touch/touch_area.h"
#include "engine/stage/tweens/tween.h"

namespace Engine {

/// A picture that can be tapped. Whatever lies on top gets the touch; what is below a button, like
/// its text, belongs to it.
class Button final : public Image {
 public:
  /// `UntilDisabled() += _play->OnClick([this] { Play(); });`
  Handle OnClick(std::function<void()> action) { return _clicked.Add(std::move(action)); }
  /// For what takes time: until the task has ended, the button can't be tapped again.
  Handle OnClickUntilDone(std::function<Task<>()> action);
  /// False while a click would do nothing.
  bool IsHeard() const { return !_clicked.IsEmpty(); }
  /// Called for a click on any button, before the listeners of that button.
  static Handle OnAnyClick(std::function<void(const Button&)> action);

  /// The sound of its click, by the name in the assets.
  const std::string& Sound() const { return _sound; }
  /// Whether the device trembles at a click, too.
  bool IsFelt() const { return _is_felt; }

  bool IsInteractable() const { return _is_interactable; }
  void SetInteractable(bool is_interactable);

 protected:
  void Bind(Fields& fields) override;
  void OnCreate() override;
  void OnEnable() override { _area->SetEnabled(true); }
  void OnDisable() override { _area->SetEnabled(false); }

 private:
  /// By their names in the assets. A state without a picture of its own shows `rest`.
  struct Pictures {
    std::string rest;
    std::string pressed;
    std::string disabled;
  };

  Task<> Run(std::function<Task<>()> action);
  void Follow(const Touch& touch);
  void SetPressed(bool is_pressed);
  void UpdatePicture();

  Pictures _pictures;
  std::string _sound = "button";
  bool _is_felt = true;
  Listeners<> _clicked;
  Ref<TouchArea> _area;
  bool _is_pressed = false;
  // When it was pressed, the first in pixels.
  Vector2 _pressed_centre;
  float _pressed_scale = 1;
  bool _is_interactable = true;
  Tween _motion;
  Vector2 _rest_scale{1, 1};
};

}  // namespace Engine
