#include "game/meta/gifts/comeback_bonus.h"

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"

namespace Glintara::Views::Popup {

using namespace Engine;

const LayoutTag<ComebackBonus> Tag("ComebackBonus");

void ComebackBonus::Bind(Fields& fields) {
  GiftPopup::Bind(fields);
}

}  // namespace Glintara::Views::Popup
