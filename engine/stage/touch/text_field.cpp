/*
 * Lets the player edit a text that is kept in three parts: before the caret, still being composed,
 * and after the caret. One field at most has the focus, and Read passes the events of SDL to that
 * one. A tap gives the focus and splits the text at the caret; edits change the parts and show
 * them joined. Each layout then places the caret and shifts the text to keep it in view.
 */
#include "engine/stage/touch/text_field.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/runtime/clock.h"
#include "engine/runtime/utf8.h"
#include "engine/stage/graphics/camera.h"
#include "engine/stage/graphics/canvas.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/pixels/screen.h"
#include "engine/stage/touch/touches.h"

namespace Engine {

const LayoutTag<TextField> Tag("TextField");

namespace {

// Shared by all fields, and null while none is written in.
Ref<TextField> focused_field;

/// From the space of an object to the screen, counted from its upper left.
Affine ToPixels(const Object& object) {
  return Camera::MainView().ToPixels(Screen::Current().Size()) * object.ToWorld();
}

/// The rectangle of an object in the window. The system moves the window so that its keyboard
/// doesn't cover this.
SDL_Rect PlaceInWindow(const Object& object) {
  const Screen& screen = Screen::Current();
  SDL_Point window{};
  SDL_GetWindowSize(SDL_RenderGetWindow(&screen.Renderer()), &window.x, &window.y);
  // The window may be measured in other units than the screen: 540 for a screen of 1080 gives 0.5.
  const float scale = static_cast<float>(window.x) / screen.Size().x;
  const Rect area = object.Area();
  const Vector2 corner = ToPixels(object) * Vector2{area.Min().x, area.Max().y} * scale;
  const Vector2 size = area.size * Canvas::Density() * scale;
  return {static_cast<int>(corner.x), static_cast<int>(corner.y), static_cast<int>(size.x),
          static_cast<int>(size.y)};
}

// Characters, not bytes, are what the caret is placed by: "é" has two bytes but counts once.
std::size_t CountCharacters(std::string_view text) {
  std::size_t count = 0;
  for (; !text.empty(); ++count) TakeCharacter(text);
  return count;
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
  // The text from the layout goes before the caret, which thus starts at its end.
  _before = _text->GetText();
}

void TextField::OnCreate() {
  _area = Owner().Add<TouchArea>();
  UntilDestroyed() += _area->OnTouch([this](const Touch& touch) { Follow(touch); });
}

void TextField::OnDisable() {
  _area->SetEnabled(false);
  Leave();
}

bool TextField::IsFocused() const {
  return focused_field.Get() == this;
}

void TextField::Follow(const Touch& touch) {
  // Only a finger lifted over this same area counts, not one that was cancelled or ended
  // elsewhere.
  if (touch.phase != TouchPhase::Ended || TouchArea::At(touch.position) != _area.Get()) return;
  Focus();
  PutCaret(touch.position);
}

void TextField::Focus() {
  // The other field has to leave while it still has the focus: Leave does nothing without it, and
  // its call to stop text input must come before the start below.
  if (focused_field && !IsFocused()) focused_field->Leave();
  focused_field = this;
  SetPicture(_focused_picture);
  const SDL_Rect place = PlaceInWindow(Owner());
  SDL_SetTextInputRect(&place);
  SDL_StartTextInput();
}

void TextField::Leave() {
  // Without this, a field that is merely disabled would close the keyboard of another.
  if (!IsFocused()) return;
  // The exchange empties the composed part before Write shows the text, which would contain it
  // twice otherwise.
  Write(std::exchange(_composed, {}));
  focused_field = nullptr;
  SetPicture(_picture);
  SDL_StopTextInput();
}

// The text.

void TextField::SetText(std::string text) {
  // The caret moves to the end, and the listeners aren't told, as it wasn't the player who wrote.
  _before = std::move(text);
  _after.clear();
  ShowText();
}

void TextField::ShowText() {
  _text->SetText(_before + _composed + _after);
}

void TextField::PutCaret(Vector2 pixel) {
  // The caret is sought in the text as shown, so the composed part must first belong to GetText,
  // or the count would not fit.
  Write(std::exchange(_composed, {}));
  // Touches count y from the top: on a screen 1920 high, 500 becomes 1420.
  const Vector2 place{pixel.x, Screen::Current().Size().y - pixel.y};
  std::size_t count = _text->CaretNear(ToPixels(_text->Owner()).Inverse() * place);

  const std::string text = GetText();
  std::string_view after = text;
  // What is left after taking count characters lies behind the caret. With "Élodie" and a count of
  // 1, two of 7 bytes are taken: 5 stay behind the caret and 2 go before it.
  for (; count > 0; --count) TakeCharacter(after);
  _before = text.substr(0, text.size() - after.size());
  _after = after;
}

void TextField::Write(std::string_view text) {
  if (text.empty()) return;
  _before += text;
  ShowText();
  _changed.Call();
}

void TextField::Compose(std::string_view text) {
  _composed = text;
  ShowText();
}

void TextField::Press(SDL_Keycode key) {
  if (key == SDLK_BACKSPACE && !_before.empty()) {
    RemoveCharacter();
  } else if (key == SDLK_RETURN && _is_multiline) {
    Write("\n");
  } else if (key == SDLK_RETURN) {
    Leave();
  }
}

void TextField::RemoveCharacter() {
  // In UTF-8, the bytes after the first of a character look like 10xxxxxx. For "é", C3 A9, the
  // loop drops A9 and the last pop_back drops C3. The text before the caret must not be empty,
  // which Press makes sure of.
  const auto is_continued = [](char byte) { return (byte & 0xC0) == 0x80; };
  while (_before.size() > 1 && is_continued(_before.back())) _before.pop_back();
  _before.pop_back();
  ShowText();
  _changed.Call();
}

// What is seen.

void TextField::OnUpdate() {
  if (!IsFocused()) return _caret->SetActive(false);
  _caret->SetActive(std::fmod(Clock::Current().Time().count(), 1) < 0.5);
  for (const Touch& touch : Touches::Current().All()) {
    // A finger set down elsewhere closes the keyboard at once, without waiting for it to lift.
    if (touch.phase == TouchPhase::Began && TouchArea::At(touch.position) != _area.Get()) Leave();
  }
}

void TextField::OnLayout() {
  Object& text = _text->Owner();
  Vector2 caret = _text->CaretPlace(CountCharacters(_before) + CountCharacters(_composed));
  // At the end of a full line the caret steps back, as all lines would move to keep it in view
  // otherwise.
  caret.x = std::min(caret.x, text.Area().Max().x - _caret->Size().x);
  _caret->SetLocalPosition(caret);

  if (!IsFocused()) return text.SetAnchoredPosition({});
  const Vector2 window = text.Parent()->Size();
  const Vector2 lower_left = caret + _caret->Area().Min() - text.Area().Min();
  const Vector2 upper_right = lower_left + _caret->Size();
  const Vector2 shift = text.AnchoredPosition();
  // The old shift stays while the caret is in view, and changes just enough otherwise. In a window
  // 800 wide, a caret 5 wide at 900 gives min(0, 800 - 905) = -105; back at 50, it gives max(-50,
  // -105) = -50.
  text.SetAnchoredPosition({std::max(-lower_left.x, std::min(shift.x, window.x - upper_right.x)),
                            std::max(-lower_left.y, std::min(shift.y, window.y - upper_right.y))});
}

}  // namespace Engine
