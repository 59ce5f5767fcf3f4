/*
 * Draws a booster's meter and animates it when it becomes full or stops being so. Show stores the
 * new state and starts the light, border or metal only on a change; LightUp and SetTakenUp both
 * leave the icon to MoveIcon, which decides from the two stored flags.
 */
#include "game/session/booster_meter.h"

#include "core/text/text.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tweens.h"
#include "game/match3/moves/booster_type.h"
#include "game/shell/models/boosters_model.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<BoosterMeter> Tag("BoosterMeter");

void BoosterMeter::Bind(Fields& fields) {
  fields.OptionalChild("Light", _light);
  // The parts below stay unbound then, so code that uses them must first check the light, as Show
  // does.
  if (!_light) return;  // small meters have no light
  fields.Child("Border", _border);
  fields.Child("Metal", _metal);
  _metal->SetEnabled(false);
  fields.Child("Edge", _edge);
  fields.Child("Sparks", _sparks);
}

void BoosterMeter::Show(Core::Match3::EBoosterType booster, int collected, int size,
                        bool is_at_rest) {
  _icon->SetPicture(Data::BoostersModel::Current().GetBoosterData(booster).Image);
  // An empty size would divide by zero. 3 of 12 stones fill a quarter.
  _fill->SetFillAmount(size > 0 ? static_cast<float>(collected) / static_cast<float>(size) : 0);
  _fill->SetEnabled(collected > 0);
  _count->SetText(Qorvel::Core::Format("{0}/{1}", collected, size));
  _count->Owner().SetActive(!is_at_rest);

  const bool is_full = size > 0 && collected == size && !is_at_rest;
  // The state is stored before the light is checked, so small meters know it too and MoveIcon can
  // use it. Repeated calls with the same state don't restart the animations.
  if (std::exchange(_is_full, is_full) == is_full || !_light) return;
  const bool is_shield =
      Core::Match3::FactsOf(booster).Class == Core::Match3::BoosterClass::Defence;
  is_shield ? Armour() : _border->SetOn(is_full);
  LightUp();
}

void BoosterMeter::LightUp() {
  // A fade still running the other way would compete with the new one.
  Tweens::Kill(_light.Get());
  Tween::Fade(*_light, _is_full ? 1 : 0, 1s);
  MoveIcon();
}

void BoosterMeter::SetTakenUp(bool is_taken_up) {
  if (std::exchange(_is_taken_up, is_taken_up) != is_taken_up) MoveIcon();
}

void BoosterMeter::MoveIcon() {
  Object& icon = _icon->Owner();
  // Being taken up goes before being full. Once put back, the icon returns to its plain size and
  // pulses again if the meter is still full.
  if (_is_taken_up) {
    _motion = Tween::Scale(icon, 1.3f, 0.15s).SetEase(Ease::OutBack);
    return;
  }
  _motion = {};
  icon.SetScale(1);
  if (!_is_full) return;
  _motion = Tween::Scale(icon, 1.04f, 0.7s)
                .SetEase(Ease::InOutSine)
                .SetLoops(Tween::Endless, Loop::ThereAndBack);
}

void BoosterMeter::Armour() {
  // For metal 200 wide, the edge runs from -100 to 100 when the meter fills, and from 100 to -100
  // when it empties.
  const float end = _metal->Owner().Size().x / 2 * (_is_full ? 1.0f : -1.0f);
  Tweens::Kill(_metal.Get());
  _metal->SetEnabled(true);
  _metal->SetFillAmount(_is_full ? 0 : 1);
  Tweens::Kill(_edge.Get());
  _edge->SetAnchoredPosition({-end, 0});
  Tween::Fill(*_metal, _is_full ? 1 : 0, 1s).SetEase(Ease::InOutSine);
  // Needs the same time and ease as the fill, so that the edge stays on the rim of the growing or
  // shrinking metal.
  Tween::MoveAnchoredX(*_edge, end, 1s).SetEase(Ease::InOutSine);
  _sparks->Emit(*_edge, {.picture = "fx_spark",
                         .count = 24,
                         .over = 1s,
                         .life = 0.4s,
                         .size = {30, 60},
                         .end_size = 0,
                         .area = {8, 34},
                         .distance = {10, 40}});
}

void BoosterMeter::Flash() {
  _fill->SetColor(Color(1, 1, 1, 0.4f));
  Tween::Tint(*_fill, Color(), 0.2s);
}

}  // namespace Glintara::Views::Game
