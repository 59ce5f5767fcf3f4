/*
 * Writes a player's name and formatted trophy count into two texts, then switches on the child
 * "Known", which nothing here switches off again.
 */
#include "game/matchmaking/player_view.h"

#include <string>

#include "engine/stage/objects/layout_tag.h"
#include "framework/display/text_utils.h"

namespace Glintara::Views::MatchMake {

using namespace Engine;

const LayoutTag<PlayerView> Tag("PlayerView");

void PlayerView::Show(std::string_view name, std::int64_t trophies) {
  _name->SetText(std::string(name));
  _trophies->SetText(Qtr::Utils::TextUtils::FormatCount(trophies));
  _known->SetActive(true);
}

}  // namespace Glintara::Views::MatchMake
