#include "game/session/booster_meter.h"

#include "core/text/text.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tweens.h"
#include "game/shell/models/boosters_model.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<BoosterMeter> Tag("BoosterMeter");

void BoosterMeter::Bind(Fields& fields) {
  fields.Child("Icon", _icon);
  fields.Child("Fill", _fill);
  fields.Child("Count", _count);
  fields.OptionalChild("Light", _light);
}

void BoosterMeter::Show(Core::Match3::EBoosterType booster, int collected, int size,
                        bool is_at_rest) {
  _icon->SetPicture(Data::BoostersModel::Current().GetBoosterData(booster).Image);
  _fill->SetFillAmount(size > 0 ? static_cast<float>(collected) / static_cast<float>(size) : 0);
  _fill->SetEnabled(collected > 0);
  _count->SetText(Qorvel::Core::Format("{0}/{1}", collected, size));
  _count->Owner().SetActive(!is_at_rest);

  const bool is_full = size > 0 && collected == size && !is_at_rest;
  if (std::exchange(_is_full, is_full) == is_full || !_light) return;
  Tweens::Kill(_light.Get());
  Tween::Fade(*_light, is_full ? 1 : 0, 1s);
  _breathing = {};
  _icon->Owner().SetScale(1);
  if (!is_full) return;
  _breathing = Tween::Scale(_icon->Owner(), 1.04f, 0.7s)
                   .SetEase(Ease::InOutSine)
                   .SetLoops(Tween::Endless, Loop::ThereAndBack);
}

void BoosterMeter::Flash() {
  _fill->SetColor(Color(1, 1, 1, 0.4f));
  Tween::Tint(*_fill, Color(), 0.2s);
}

}  // namespace Glintara::Views::Game
