/*
 * Follows one touch from `Begin` through `Move` to `End`, with one start for measuring the swipe
 * and another for the tap. After a swipe the tile is -1, which silences `Move` until the next
 * `Begin`.
 */
#include "game/board/view/swipe_controller.h"

#include <cmath>
#include <utility>

#include "game/match3/tiles/board_grid.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace Core::Match3;

void SwipeController::Begin(Vector2 position, int tile) {
  _has_begun = true;
  _tile = tile;
  _tap_position = position;
  _start_position = position;
}

std::optional<SwipeData> SwipeController::Move(Vector2 position) {
  if (_tile < 0) return std::nullopt;
  const Vector2 way = position - _start_position;
  const float across = std::abs(way.x);
  const float upright = std::abs(way.y);
  // The start stays while the finger is too near, so slow steps add up: at 20 and 40 pixels
  // nothing happens, at 60 it swipes.
  if (across == upright || std::max(across, upright) <= SwipeThreshold) return std::nullopt;
  // The start moves even if the step then leads off the board, so the next direction is measured
  // from here.
  _start_position = position;

  const Cell step = across > upright ? Cell{way.x > 0 ? 1 : -1, 0} : Cell{0, way.y > 0 ? 1 : -1};
  const Cell end = MatchGrid.CellOf(_tile) + step;
  if (!MatchGrid.Contains(end)) return std::nullopt;
  return SwipeData{std::exchange(_tile, -1), MatchGrid.IndexOf(end)};
}

bool SwipeController::End(Vector2 position) {
  _tile = -1;
  return std::exchange(_has_begun, false) && (position - _tap_position).Length() <= SwipeThreshold;
}

}  // namespace Glintara::Views::Game
