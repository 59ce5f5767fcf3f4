/*
 * Turns the touches of an area into a pressed state and clicks, and shows that state by picture,
 * scale and the position of the children. Each touch goes through Follow, which decides whether
 * the finger is still on the button. SetPressed then acts on changes only, and a touch that ends
 * inside calls the listeners of all buttons before the button's own.
 */
#include "engine/stage/touch/button.h"

#include <utility>

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/touch/tap.h"

namespace Engine {

using namespace std::chrono_literals;

const LayoutTag<Button> Tag("Button");

namespace {

constexpr float PressedScale = 0.94f;
/// How far the face of a button moves in its pressed picture.
constexpr Vector2 Lower{0, -11};

Listeners<const Button&>& AnyClick() {
  static auto& listeners = *new Listeners<const Button&>;  // outlives everybody who listens
  return listeners;
}

}  // namespace

Handle Button::OnAnyClick(std::function<void(const Button&)> action) {
  return AnyClick().Add(std::move(action));
}

Handle Button::OnClickUntilDone(std::function<Task<>()> action) {
  // The action is kept in the listener and copied into Run for each click, so a running task
  // doesn't depend on the listener staying.
  return OnClick([this, action = std::move(action)] { Run(action); });
}

Task<> Button::Run(std::function<Task<>()> action) {
  // Comes before the first wait, so that a second tap finds the button already closed.
  SetInteractable(false);
  // A routine of its own fails also when `action` throws at once.
  const auto run = [&]() -> Task<> { co_await action(); };
  // Waits for the end without rethrowing, so the button opens again after a failure too.
  co_await run().Ended();
  SetInteractable(true);
}

void Button::Bind(Fields& fields) {
  Image::Bind(fields);
  fields.Value("picture", _pictures.rest);
  fields.Value("pressed", _pictures.pressed);
  fields.Value("disabled", _pictures.disabled);
  fields.Value("interactable", _is_interactable);
  fields.Value("sound", _sound);
  fields.Value("felt", _is_felt);
  UpdatePicture();
}

void Button::SetInteractable(bool is_interactable) {
  _is_interactable = is_interactable;
  // Lets go of a finger that is still down; otherwise the button would stay shrunk.
  if (!is_interactable) SetPressed(false);
  UpdatePicture();
}

void Button::UpdatePicture() {
  // Disabled wins over pressed, and a state whose name is empty falls back to the picture at rest.
  const std::string& wanted = !_is_interactable ? _pictures.disabled
                              : _is_pressed     ? _pictures.pressed
                                                : _pictures.rest;
  SetPicture(wanted.empty() ? _pictures.rest : wanted);
}

void Button::OnCreate() {
  _area = Owner().Add<TouchArea>();
  UntilDestroyed() += _area->OnTouch([this](const Touch& touch) { Follow(touch); });
}

void Button::Follow(const Touch& touch) {
  const Vector2 centre = PixelOf(Owner().Position());
  const float scale = Owner().ToWorld().x_axis.Length();
  // Frozen while pressed, as the reference for a button that moves or shrinks under the finger.
  if (!_is_pressed) {
    _pressed_centre = centre;
    _pressed_scale = scale;
  }
  // A button that shrinks or slides away under a finger is still below it, up to its very edge and
  // to those of smaller buttons in it. So is its face, which has moved with the pressed picture.
  const Vector2 way = (touch.position - _pressed_centre) * (scale / _pressed_scale);
  const bool is_lower = _is_pressed && !_pictures.pressed.empty();
  const Vector2 lower = is_lower ? PixelOf(Owner().ToWorld() * Lower) - centre : Vector2{};
  const auto is_here = [&](Vector2 place) { return TouchArea::At(centre + place) == _area.Get(); };
  // Scaling may round a finger on an edge to either side of it, so places just inside and just
  // outside are both tried, then the one that moved with the face.
  const bool is_inside = _is_interactable && (is_here(way * 0.999f) || is_here(way * 1.001f) ||
                                              is_here(way * 0.999f + lower));
  SetPressed(is_inside && !touch.IsOver());
  // A cancelled touch is over as well, but only one that ended clicks.
  if (!is_inside || touch.phase != TouchPhase::Ended) return;
  AnyClick().Call(*this);
  // Comes last, since a listener may destroy the button.
  _clicked.Call();
}

void Button::SetPressed(bool is_pressed) {
  // Without this check, repeated touches would move the children by Lower again and again.
  if (is_pressed == std::exchange(_is_pressed, is_pressed)) return;
  UpdatePicture();
  if (!_pictures.pressed.empty()) {
    for (Object* child : Owner().Children()) {
      child->SetAnchoredPosition(child->AnchoredPosition() + (is_pressed ? Lower : -Lower));
    }
  }

  // Only a scale at rest is remembered. One taken in the middle of a motion would make the button
  // smaller with each quick tap.
  if (is_pressed && !_motion.IsActive()) _rest_scale = Owner().Scale();
  _motion.Kill();
  if (is_pressed) {
    _motion = Tween::Scale(Owner(), _rest_scale * PressedScale, 0.08s);
  } else {
    _motion = Sequence()
                  .Append(Tween::Scale(Owner(), _rest_scale * 1.04f, 0.1s))
                  .Append(Tween::Scale(Owner(), _rest_scale, 0.12s).SetEase(Ease::InOutSine));
  }
}

}  // namespace Engine
