/*
 * Copies the multipliers of the league model into the places of the layout in one pass, and moves
 * the highlight to the active one.
 */
#include "game/meta/league/multiplier_table.h"

#include "core/text/text.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "framework/log/qtr_logger.h"
#include "game/shell/models/league_model.h"

namespace Glintara::Views::League {

using namespace Engine;

const LayoutTag<MultiplierTable> Tag("MultiplierTable");

void MultiplierTable::Show() {
  const auto& multipliers = Data::LeagueModel::Current().Multipliers();
  if (multipliers.size() != _places.size()) {
    return Qtr::Systems::Logging::QtrLogger::Warn(
        "[MultipliersView]::Multiplier Model and View count mismatch!");
  }
  // Hidden first, because the loop also reads it as the sign that the active entry has been
  // passed. With the second of four active, places 0 and 1 get full alpha, and places 2 and 3 get
  // 0.72.
  _current->SetActive(false);
  for (std::size_t i = 0; i < multipliers.size(); ++i) {
    const std::string text = Qorvel::Core::Format("×{0}", multipliers[i].Multiplier);
    _places[i]->SetText(text);
    // The multipliers above the current one are paler.
    _places[i]->SetAlpha(_current->IsActive() ? 0.72f : 1);
    if (!multipliers[i].IsActive) continue;
    _current->SetActive(true);
    _current->SetPosition(_places[i]->Owner().Position());
    _current_text->SetText(text);
  }
}

}  // namespace Glintara::Views::League
