#include "game/session/booster_brief.h"

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "game/session/booster_picture.h"

namespace Glintara::Views::Game {

using namespace Engine;

const LayoutTag<BoosterBrief> Tag("BoosterBrief");

void BoosterBrief::Bind(Fields& fields) {
  fields.Child("Slot", _slot);
  fields.Child("Slot/Icon", _icon);
  fields.Child("Title", _title);
  fields.Child("Text", _text);
  fields.Child("Close", _close);
}

void BoosterBrief::Show(Core::Match3::EBoosterType booster) {
  const bool attacks = Core::Match3::BoosterUtils::IsAttackBooster(booster);
  _slot->SetPicture(attacks ? "booster_slot_red" : "booster_slot_blue");
  _icon->SetPicture(BoosterPicture(booster));
  _title->SetKey("Boosters/" + BoosterKey(booster));
  _text->SetKey("Boosters/" + BoosterKey(booster) + "_info");
  Owner().SetActive(true);
}

}  // namespace Glintara::Views::Game
