#pragma once

#include "engine/runtime/clock.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"

namespace Glintara::Views {

/// The clock of a choice: the seconds that are left for it.
class TimeLeft final : public Engine::Component {
 public:
  /// `end` is in real time. If the clock was hidden, it pops up, unless that has passed.
  void Run(Engine::Seconds end);

 protected:
  void OnUpdate() override;

 private:
  Engine::Ref<Engine::Text> _seconds = Child("Seconds");
  Engine::Seconds _end{0};
};

}  // namespace Glintara::Views
