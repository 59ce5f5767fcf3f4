#pragma once

#include "engine/runtime/clock.h"
#include "engine/stage/graphics/canvas_group.h"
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

 protected:
  void Bind(Engine::Fields& fields) override;

 private:
  void LightUp();

  Engine::Ref<Engine::Object> _search;
  Engine::Ref<Engine::Object> _halves;
  Engine::Ref<Engine::Object> _yours;
  Engine::Ref<Engine::Object> _rivals;
  Engine::Ref<Engine::Object> _seam;
  Engine::Ref<Engine::Object> _badge;
  Engine::Ref<Engine::CanvasGroup> _front;
  Engine::Ref<Engine::Particles> _effects;
};

}  // namespace Glintara::Views::MatchMake
