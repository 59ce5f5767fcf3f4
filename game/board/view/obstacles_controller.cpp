#include "game/board/view/obstacles_controller.h"

#include <utility>

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tween.h"
#include "engine/stage/tweens/tweens.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;
using Core::Match3::EObstacleType;

const LayoutTag<ObstaclesController> Tag("ObstaclesController");

void ObstaclesController::Bind(Fields& fields) {
  fields.Child("Ice", _ice);
  fields.Child("Ivy", _ivy);
}

void ObstaclesController::OnCreate() {
  constexpr std::size_t MostlyEnough = 32;
  _pools.try_emplace(EObstacleType::Ice, _ice, Owner(), MostlyEnough);
  _pools.try_emplace(EObstacleType::Ivy, _ivy, Owner(), MostlyEnough);
}

void ObstaclesController::Show(EObstacleType obstacle, int tile, Vector2 position) {
  Hide(tile);
  const auto pool = _pools.find(obstacle);
  if (pool == _pools.end()) return;

  Object& overlay = pool->second.Take();
  const Vector2 full_size = overlay.Scale();
  overlay.SetPosition(position);
  overlay.SetScale(full_size * 0.7f);
  overlay.SetActive(true);
  Tween::Scale(overlay, full_size, 0.25s).SetEase(Ease::OutBack);
  _overlays.at(static_cast<std::size_t>(tile)) = {overlay, obstacle};
}

void ObstaclesController::Hide(int tile) {
  const Overlay gone = std::exchange(_overlays.at(static_cast<std::size_t>(tile)), {});
  if (!gone.Object) return;
  Tweens::Kill(gone.Object.Get());
  _pools.at(gone.Obstacle).Return(*gone.Object);
}

}  // namespace Glintara::Views::Game
