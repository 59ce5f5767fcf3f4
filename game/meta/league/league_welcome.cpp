/*
 * Finds the popup's one button in the layout, and on each enabling ties its click to Dismiss until
 * the popup is disabled.
 */
#include "game/meta/league/league_welcome.h"

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"

namespace Glintara::Views::League {

using namespace Engine;

const LayoutTag<LeagueWelcome> Tag("LeagueWelcome");

void LeagueWelcome::Bind(Fields& fields) {
  fields.Child("Enter", _enter);
}

void LeagueWelcome::OnEnable() {
  UntilDisabled() += _enter->OnClick([this] { Dismiss(); });
}

}  // namespace Glintara::Views::League
