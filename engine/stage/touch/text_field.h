#pragma once

#include <SDL.h>
#include <functional>
#include <string>
#include <string_view>

#include "engine/runtime/listeners.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/touch/touch_area.h"

namespace Engine {

/// A picture with a text that the player writes. A tap on it puts the caret there and opens the
/// system's keyboard, a tap beside it closes that. Its child `Text` holds the child `Caret`, which
/// stays in view when the text outgrows the object around it.
class TextField final : public Image {
 public:
  /// Takes what the window reports, and gives it to the field that is being written in.
  static void Read(const SDL_Event& event);

  std::string GetText() const { return _before + _after; }
  void SetText(std::string text);

  /// Whenever the player has changed the text.
  Handle OnChange(std::function<void()> action) { return _changed.Add(std::move(action)); }

 protected:
  /// `picture`, `focused` for the one while it is written in, and `multiline`.
  void Bind(Fields& fields) override;
  void OnCreate() override;
  void OnEnable() override { _area->SetEnabled(true); }
  void OnUpdate() override;
  void OnLayout() override;
  void OnDisable() override;

 private:
  bool IsFocused() const;
  void Follow(const Touch& touch);
  void PutCaret(Vector2 pixel);
  void Focus();
  void Leave();

  void Write(std::string_view text);
  void Press(SDL_Keycode key);
  void Compose(std::string_view text);
  void RemoveCharacter();
  void ShowText();

  std::string _picture;
  std::string _focused_picture;
  bool _is_multiline = false;

  Ref<TouchArea> _area;
  Ref<Text> _text = Child("Text");
  Ref<Object> _caret = Child("Caret");

  // The text before and after the caret.
  std::string _before;
  std::string _after;
  /// What the keyboard still puts together, like a word of Japanese.
  std::string _composed;
  Listeners<> _changed;
};

}  // namespace Engine
