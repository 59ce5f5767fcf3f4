/*
 * Fills the brief with the picture, title and text of a booster and shows it with a light that
 * pulses without end, red for attacks and blue for others.
 */
#include "game/session/booster_brief.h"

#include "engine/stage/objects/layout_tag.h"
#include "game/match3/moves/booster_type.h"
#include "game/shell/models/boosters_model.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<BoosterBrief> Tag("BoosterBrief");

void BoosterBrief::Show(Core::Match3::EBoosterType booster) {
  const bool attacks = Core::Match3::BoosterUtils::IsAttackBooster(booster);
  _light->SetColor(Color::FromHex(attacks ? 0xFF5A6A : 0x4DBBFF));
  const auto look = Data::BoostersModel::Current().GetBoosterData(booster);
  _slot->SetPicture(look.Slot);
  _icon->SetPicture(look.Image);
  _title->SetText(look.Title);
  _text->SetText(look.Info);
  Owner().SetActive(true);
  // Loops endlessly, so its handle is kept in a member, where the next Show replaces it.
  _breathing = Tween::Fade(*_light, 0.5f, 0.7s)
                   .SetEase(Ease::InOutSine)
                   .SetLoops(Tween::Endless, Loop::ThereAndBack);
}

}  // namespace Glintara::Views::Game
