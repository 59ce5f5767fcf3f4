/*
 * Keeps one on/off state and shows it through its children. A click reaches Switch, which flips
 * the state, slides the knob and tells the listeners, while SetOn ends a running slide and jumps
 * to the state it is given.
 */
#include "engine/stage/touch/toggle.h"

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/button.h"

namespace Engine {

using namespace std::chrono_literals;

const LayoutTag<Toggle> Tag("Toggle");

void Toggle::Bind(Fields& fields) {
  fields.OptionalChild("On", _on);
  fields.OptionalChild("Off", _off);
  fields.OptionalChild("Knob", _knob);
  // The layout places the knob for off, and on is the mirror image: -32 gives 32.
  if (_knob) _knob_when_off = _knob->AnchoredPosition().x;
  ShowState();
}

void Toggle::OnCreate() {
  const Ref<Button> button = Owner().Get<Button>();
  UntilDestroyed() += button->OnClick([this] { Switch(); });
}

void Toggle::SetOn(bool is_on) {
  _is_on = is_on;
  _slide.Kill();
  if (_knob) _knob->SetAnchoredPosition({KnobPlace(), _knob->AnchoredPosition().y});
  ShowState();
}

void Toggle::Switch() {
  if (_rest.IsActive()) return;
  // Does nothing but run: until its 0.54 s are over, Switch returns early.
  _rest = Tween::After(0.54s, [] {});
  _is_on = !_is_on;
  _slide.Kill();
  if (_knob) {
    _slide = Sequence()
                 .Append(Tween::MoveAnchoredX(*_knob, KnobPlace(), 0.15s))
                 .Join(Tween::After(0.07s, [this] { ShowState(); }))
                 .LinkTo(*this);
  } else {
    ShowState();
  }
  _toggled.Call(_is_on);
}

void Toggle::ShowState() {
  if (_on) _on->SetActive(_is_on);
  if (_off) _off->SetActive(!_is_on);
}

}  // namespace Engine
