#pragma once

#include "engine/runtime/clock.h"
#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/particles/particles.h"

namespace Glintara::Views::MatchMake {

/// The players' two halves of the screen. They meet when a rival has been found, and part again
/// over the board.
class BackgroundView final : public Engine::Component {
 public:
  static constexpr Engine::Seconds MeetingTime{1.6};
  static constexpr Engine::Seconds PartingTime{0.5};

  void Meet();
  void Part();

 private:
  void LightUp();

  Engine::Ref<Engine::Object> _search = Child("Search");
  Engine::Ref<Engine::Object> _halves = Child("Halves");
  Engine::Ref<Engine::Object> _yours = Child("YourHalf");
  Engine::Ref<Engine::Object> _rivals = Child("RivalHalf");
  Engine::Ref<Engine::Image> _seam = Child("Seam");
  Engine::Ref<Engine::Object> _badge = Child("Badge");
  Engine::Ref<Engine::CanvasGroup> _front = Child("Front");
  Engine::Ref<Engine::Particles> _effects = Child("Effects");
};

}  // namespace Glintara::Views::MatchMake
