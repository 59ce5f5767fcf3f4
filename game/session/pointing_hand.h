#pragma once

#include "engine/runtime/lifetime.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/object.h"

namespace Glintara::Views::Game {

/// A hand that shows over and over again what the player could do. Its pivot is the place that it
/// points at.
class PointingHand final : public Engine::Component {
 public:
  void Tap(Engine::Vector2 place);
  void Slide(Engine::Vector2 from, Engine::Vector2 to);
  void Hide() { Owner().SetActive(false); }

 protected:
  void OnDisable() override { _motion = {}; }

 private:
  void Appear(Engine::Vector2 place);

  Engine::Handle _motion;
};

}  // namespace Glintara::Views::Game
