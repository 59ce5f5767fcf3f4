#pragma once

#include <optional>

#include "engine/stage/geometry/geometry.h"
#include "game/match3/moves/swipe_data.h"

namespace Glintara::Views::Game {

/// Tells what a finger on the board means. It may do both: a finger that swipes and comes back to
/// where it began taps there, too. Places are in pixels of the screen.
class SwipeController {
 public:
  /// How far a tapping finger may go.
  static constexpr float SwipeThreshold = 40.2f;

  void Begin(Engine::Vector2 position, int tile);
  /// The swipe that the finger has just made. There is at most one in a touch.
  std::optional<Core::Match3::SwipeData> Move(Engine::Vector2 position);
  /// Ends the touch. Returns whether it was a tap.
  bool End(Engine::Vector2 position);

 private:
  bool _has_begun = false;
  int _tile = -1;
  Engine::Vector2 _tap_position;
  Engine::Vector2 _start_position;  // where the swipe begins
};

}  // namespace Glintara::Views::Game
