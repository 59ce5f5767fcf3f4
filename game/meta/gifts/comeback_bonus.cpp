#include "game/meta/gifts/comeback_bonus.h"

#include "engine/stage/objects/layout_tag.h"

namespace Glintara::Views::Popup {

const Engine::LayoutTag<ComebackBonus> Tag("ComebackBonus");

}  // namespace Glintara::Views::Popup
