/*
 * Names a swipe by the difference of its tile indices: one whole row is up or down, one tile is
 * left or right, and anything else is "No Swipe".
 */
#include "game/match3/moves/swipe_data.h"

#include <string_view>

#include "core/text/text.h"
#include "game/match3/tiles/board_grid.h"

namespace Glintara::Core::Match3 {

std::string SwipeData::ToString() const {
  const int step = EndTileIndex - StartTileIndex;
  std::string_view side;
  if (step == MatchGrid.ColumnCount) side = "Up";
  if (step == -MatchGrid.ColumnCount) side = "Down";
  if (step == -1) side = "Left";
  if (step == 1) side = "Right";
  if (side.empty()) return "No Swipe";
  return Qorvel::Core::Format("Swiped{0} from:{1} to: {2}", side, StartTileIndex, EndTileIndex);
}

}  // namespace Glintara::Core::Match3
