/*
 * Lays at most one overlay on each tile, taken from a pool for its kind of obstacle, and brings it
 * in with a fade or a growth. The array remembers which sprite lies on a tile and which obstacle
 * it shows, so that `Hide` can give it back to the pool it came from.
 */
#include "game/board/view/obstacles_controller.h"

#include <utility>

#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tween.h"
#include "engine/stage/tweens/tweens.h"
#include "game/board/view/grid_builder.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;
using Core::Match3::EObstacleType;

const LayoutTag<ObstaclesController> Tag("ObstaclesController");

void ObstaclesController::OnCreate() {
  constexpr std::size_t MostlyEnough = 32;
  _pools.try_emplace(EObstacleType::Ice, _ice, Owner(), MostlyEnough);
  _pools.try_emplace(EObstacleType::Ivy, _ivy, Owner(), MostlyEnough);
}

void ObstaclesController::Show(EObstacleType obstacle, int tile, Vector2 position) {
  // This comes before the search for a pool, so an obstacle without one still clears the tile.
  Hide(tile);
  const auto pool = _pools.find(obstacle);
  if (pool == _pools.end()) return;

  Sprite& overlay = pool->second.Take();
  _overlays.at(static_cast<std::size_t>(tile)) = {overlay, obstacle};
  Object& object = overlay.Owner();
  object.SetPosition(position);
  object.SetActive(true);
  if (obstacle == EObstacleType::Ice) {
    overlay.SetAlpha(0);
    Tween::Fade(overlay, 1, 1s).SetEase(Ease::OutCubic);
  } else {
    // Ivy grows from the foot of the tile.
    const Vector2 full_size = object.Scale();
    object.SetScale({full_size.x, 0});
    // It starts half a cell, 0.67, below its place. Growth and movement share their time and ease,
    // so that they stay in step.
    object.SetPosition(position - Vector2{0, GridBuilder::CellSize / 2});
    Tween::Scale(object, full_size, 0.55s).SetEase(Ease::OutBack);
    Tween::Move(object, position, 0.55s).SetEase(Ease::OutBack);
  }
}

void ObstaclesController::Hide(int tile) {
  // The slot is emptied at once, so hiding a tile twice, or one that shows nothing, does no harm.
  const Overlay gone = std::exchange(_overlays.at(static_cast<std::size_t>(tile)), {});
  if (!gone.Picture) return;
  // The fade runs on the sprite, but growth and movement run on its object, so both are stopped. A
  // tween left running would go on changing a sprite that the pool may have handed out again.
  Tweens::Kill(gone.Picture.Get());
  Tweens::Kill(&gone.Picture->Owner());
  _pools.at(gone.Obstacle).Return(*gone.Picture);
}

}  // namespace Glintara::Views::Game
