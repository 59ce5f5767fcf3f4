#pragma once

#include <cstdint>

#include "engine/runtime/clock.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"

namespace Glintara::Views::League {

/// Shows how long it still is until a moment. When that has passed, it hides.
class Countdown final : public Engine::Component {
 public:
  void Run(Engine::UtcTime end);

 protected:
  void OnUpdate() override;

 private:
  Engine::Ref<Engine::Text> _time = Child("Time");
  Engine::UtcTime _end;
  std::int64_t _shown_seconds = -1;
};

}  // namespace Glintara::Views::League
