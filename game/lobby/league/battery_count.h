#pragma once

#include <cstdint>
#include <optional>

#include "engine/runtime/lifetime.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/objects/template.h"

namespace Glintara::Views::League {

/// The number of the player's batteries in the league. When it has grown since it was last shown,
/// it counts up in a few steps.
class BatteryCount final : public Engine::Component {
 public:
  void Show(std::int64_t count);

 private:
  void SetCount(std::int64_t count);
  void CountUp(std::int64_t from, std::int64_t to);
  void ShowGain(std::int64_t gain);

  std::optional<std::int64_t> _shown;
  Engine::Ref<Engine::Text> _count = Child("Count");
  Engine::Template _gain = Child("Gain");
  Engine::Handle _counting;
};

}  // namespace Glintara::Views::League
