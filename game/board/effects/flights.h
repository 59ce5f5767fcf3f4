#pragma once

#include <span>

#include "engine/runtime/task.h"
#include "game/board/effects/blast.h"
#include "game/board/view/prop.h"

namespace Glintara::Views::Game {

// What power-ups, combos and boosters send over the board.

/// Leaves its tile towards both ends of its row or column.
struct RocketFlight {
  Core::Match3::EItemType Rocket;
  int Tile;
  Engine::Seconds FirstHit;
  /// Whether players feel when one half has gone through its last tile.
  bool IsEndFelt = true;
};
/// Of the tiles in `blasted`, it hits those on its way.
Engine::Task<> FlyRocket(BoardAnimationController& board, RocketFlight rocket,
                         std::span<const Core::Match3::PowerUpBlastData> blasted, Blast& blast);

/// Light that stays behind what flies, for as long as that is seen.
void ShowTrail(BoardAnimationController& board, const Engine::Object& flying, Engine::Color color);
/// It turns, and draws a trail behind it.
Prop ShowPropeller(BoardAnimationController& board, Engine::Vector2 place);
/// What the target of a propeller wears until that arrives.
Prop MarkTarget(BoardAnimationController& board, int tile);
/// A propeller arrives there from above.
void ShowLanding(BoardAnimationController& board, Engine::Vector2 place);

/// Bolts hold each of these tiles that still has its stone, for so long.
void StrikeStones(BoardAnimationController& board, Engine::Vector2 from,
                  std::span<const Core::Match3::PowerUpBlastData> tiles, Engine::Seconds duration);

/// A super stone gathers its strength for so long, until all other stones tremble.
Prop ShowSuperStone(BoardAnimationController& board, Engine::Vector2 place,
                    Engine::Seconds duration);
/// Lets go of it, with light as far as `size`.
void ShowFlash(BoardAnimationController& board, Engine::Vector2 place, float size);

}  // namespace Glintara::Views::Game
