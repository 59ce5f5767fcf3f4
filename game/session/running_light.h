#pragma once

#include <memory>

#include "engine/stage/graphics/graphic.h"
#include "engine/stage/pixels/picture.h"

namespace Glintara::Views::Game {

/// Two lights that run along the edge of their object, fast at first: `<RunningLight
/// radius="40"/>`.
class RunningLight final : public Engine::Graphic {
 public:
  RunningLight() { SetTouchable(false); }

  /// The lights come and go within a second.
  void SetOn(bool is_on) { _is_on = is_on; }

  void Draw(const Engine::Brush& brush) override;

 protected:
  void Bind(Engine::Fields& fields) override;
  void OnUpdate() override;

 private:
  /// Where a light is after so many rounds.
  Engine::Vector2 PlaceAfter(float rounds) const;

  std::shared_ptr<Engine::Picture> _glow;
  std::shared_ptr<Engine::Picture> _spark;
  float _radius = 0;  // of the corners
  float _rounds = 0;
  float _strength = 0;
  bool _is_on = false;
};

}  // namespace Glintara::Views::Game
