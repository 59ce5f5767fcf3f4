/*
 * Draws one footer tab by blending icon, label and color between a resting and a chosen look.
 */
#include "game/lobby/footer_tab.h"

#include "engine/stage/geometry/color.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"

namespace Glintara::Views::Lobby {

using namespace Engine;

const LayoutTag<FooterTab> Tag("FooterTab");

void FooterTab::Bind(Fields&) {
  // Taken once, so that each lift starts from the same height and repeated calls of Show don't add
  // up.
  _icon_height = _icon->AnchoredPosition().y;
}

void FooterTab::Show(float middle, float width, float chosen) {
  constexpr float RestingIcon = 1 / 1.33f;
  constexpr float RestingLabel = 0.86f;
  constexpr float Lift = 12;
  constexpr float Gap = 20;  // between two labels
  constexpr auto RestingColor = Color::FromHex(0xB9A8E8);
  Owner().SetAnchoredPosition({middle, 0});
  Owner().SetSize({width, Owner().Size().y});
  _icon->SetScale(Lerp(RestingIcon, 1, chosen));
  _icon->SetAnchoredPosition({0, _icon_height + Lift * chosen});
  Object& label = _label->Owner();
  label.SetScale(Lerp(RestingLabel, 1, chosen));
  // Dividing by the scale set above keeps the visible width right: a resting label in a tab 192
  // wide gets 172 / 0.86 = 200.
  label.SetSize({(width - Gap) / label.Scale().x, label.Size().y});
  _label->SetColor(Lerp(RestingColor, Color(), chosen));
}

}  // namespace Glintara::Views::Lobby
