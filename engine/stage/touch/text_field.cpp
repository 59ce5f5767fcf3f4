#include "engine/stage/touch/text_field.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/runtime/clock.h"
#include "engine/stage/graphics/camera.h"
#include "engine/stage/graphics/canvas.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/pixels/screen.h"
#include "engine/stage/touch/touches.h"

namespace Engine {

const LayoutTag<TextField> Tag("TextField");

namespace {

Ref<TextField> focused_field;

/// The system moves the window so that its keyboard covers nothing there.
SDL_Rect PlaceInWindow(const Object& object) {
  const Screen& screen = Screen::Current();
  SDL_Point window{};
  SDL_GetWindowSize(SDL_RenderGetWindow(&screen.Renderer()), &window.x, &window.y);
  const float scale = static_cast<float>(window.x) / screen.Size().x;
  const Affine to_pixels = Camera::MainView().ToPixels(screen.Size()) * object.ToWorld();
  const Rect area = object.Area();
  const Vector2 corner = to_pixels * Vector2{area.Min().x, area.Max().y} * scale;
  const Vector2 size = area.size * Canvas::Density() * scale;
  return {static_cast<int>(corner.x), static_cast<int>(corner.y), static_cast<int>(size.x),
          static_cast<int>(size.y)};
}

}  // namespace

void TextField::Read(const SDL_Event& event) {
  TextField* field = focused_field.Get();
  if (!field) return;
  switch (event.type) {
    case SDL_TEXTINPUT:
      return field->Write(event.text.text);
    case SDL_TEXTEDITING:
      return field->Compose(event.edit.text);
    case SDL_KEYDOWN:
      return field->Press(event.key.keysym.sym);
  }
}

void TextField::Bind(Fields& fields) {
  Image::Bind(fields);
  fields.Value("picture", _picture);
  fields.Value("focused", _focused_picture);
  fields.Value("multiline", _is_multiline);
  fields.Child("Text", _text);
  fields.Child("Caret", _caret);
  _written = _text->GetText();
}

void TextField::OnCreate() {
  _area = Owner().Add<TouchArea>();
  UntilDestroyed() += _area->OnTouch([this](const Touch& touch) {
    if (touch.phase == TouchPhase::Ended && TouchArea::At(touch.position) == _area.Get()) Focus();
  });
}

void TextField::OnDisable() {
  _area->SetEnabled(false);
  Leave();
}

bool TextField::IsFocused() const {
  return focused_field.Get() == this;
}

void TextField::Focus() {
  if (focused_field && !IsFocused()) focused_field->Leave();
  focused_field = this;
  SetPicture(_focused_picture);
  const SDL_Rect place = PlaceInWindow(Owner());
  SDL_SetTextInputRect(&place);
  SDL_StartTextInput();
}

void TextField::Leave() {
  if (!IsFocused()) return;
  Write(std::exchange(_composed, {}));
  focused_field = nullptr;
  SetPicture(_picture);
  SDL_StopTextInput();
}

// The text.

void TextField::SetText(std::string text) {
  _written = std::move(text);
  _text->SetText(_written + _composed);
}

void TextField::Write(std::string_view text) {
  if (text.empty()) return;
  SetText(_written.append(text));
  _changed.Call();
}

void TextField::Compose(std::string_view text) {
  _composed = text;
  SetText(_written);
}

void TextField::Press(SDL_Keycode key) {
  if (key == SDLK_BACKSPACE && !_written.empty()) {
    RemoveLastCharacter();
  } else if (key == SDLK_RETURN && _is_multiline) {
    Write("\n");
  } else if (key == SDLK_RETURN) {
    Leave();
  }
}

void TextField::RemoveLastCharacter() {
  std::size_t length = _written.size() - 1;
  const auto is_continued = [](char byte) { return (byte & 0xC0) == 0x80; };
  while (length > 0 && is_continued(_written[length])) --length;
  SetText(_written.substr(0, length));
  _changed.Call();
}

// What is seen.

void TextField::OnUpdate() {
  if (!IsFocused()) return _caret->SetActive(false);
  _caret->SetActive(std::fmod(Clock::Current().UnscaledTime().count(), 1) < 0.5);
  for (const Touch& touch : Touches::Current().All()) {
    if (touch.phase == TouchPhase::Began && TouchArea::At(touch.position) != _area.Get()) Leave();
  }
}

void TextField::OnLayout() {
  const Vector2 end = _text->End();
  _caret->SetLocalPosition(end);

  Object& text = _text->Owner();
  const Vector2 from_corner = end - text.Area().Min();
  const float right = from_corner.x + _caret->Area().Max().x - text.Parent()->Size().x;
  const float below = -(from_corner.y + _caret->Area().Min().y);
  text.SetAnchoredPosition(IsFocused() ? Vector2{-std::max(right, 0.0f), std::max(below, 0.0f)}
                                       : Vector2{});
}

}  // namespace Engine
