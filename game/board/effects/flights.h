#pragma once

#include <span>

#include "engine/runtime/task.h"
#include "game/board/effects/blast.h"
#include "game/board/view/prop.h"

namespace Glintara::Views::Game {

// What power-ups, combos and boosters send over the board.

/// A rocket whose halves fly from its tile to both ends of the row or column.
struct RocketFlight {
  Core::Match3::EItemType Rocket;
  int Tile;
  Engine::Seconds FirstHit;
  /// Whether players feel when one half has gone through its last tile.
  bool IsEndFelt = true;
};
/// Hits those of the `blasted` tiles that lie on the rocket's way.
Engine::Task<> FlyRocket(BoardAnimationController& board, RocketFlight rocket,
                         std::span<const Core::Match3::PowerUpBlastData> blasted, Blast& blast);

/// Leaves a trail of light behind an object for as long as the object is seen.
void ShowTrail(BoardAnimationController& board, const Engine::Object& flying, Engine::Color color);
/// Shows a propeller that turns, and draws a trail behind it.
Prop ShowPropeller(BoardAnimationController& board, Engine::Vector2 place);
/// Marks the tile to which a propeller flies.
Prop MarkTarget(BoardAnimationController& board, int tile);
/// Shows how a propeller lands there.
void ShowLanding(BoardAnimationController& board, Engine::Vector2 place);

/// Strikes the tiles that still have their stones with bolts, and ends with them.
Engine::Task<> StrikeStones(BoardAnimationController& board, Engine::Vector2 from,
                            std::span<const Core::Match3::PowerUpBlastData> tiles,
                            Engine::Seconds duration);

/// Shows a super stone that gathers its strength for this long, until all other stones tremble.
Prop ShowSuperStone(BoardAnimationController& board, Engine::Vector2 place,
                    Engine::Seconds duration);
/// Shows how a super stone lets its strength go, with light as far as `size`.
void ShowFlash(BoardAnimationController& board, Engine::Vector2 place, float size);

}  // namespace Glintara::Views::Game
