/*
 * Writes commands as short text; a shift doesn't store its item, so the caller has to supply it.
 */
#include "game/match3/moves/board_command.h"

#include "core/text/text.h"

namespace Glintara::Core::Match3 {

std::string SpawnCommand::ToString() const {
  return Qorvel::Core::Format("{0} *{1}", Item, Tile);
}

std::string ShiftCommand::ToString(EItemType item) const {
  return Qorvel::Core::Format("{0} {1} > {2}", item, FromTile, ToTile);
}

}  // namespace Glintara::Core::Match3
