/*
 * Declares a transition whose image and timing are set in Bind and read by both tweens.
 */
#pragma once

#include "engine/stage/objects/object.h"
#include "engine/stage/objects/ref.h"
#include "framework/scene_transition_base.h"

namespace Qtr::Systems::SceneLoading::Transitions {

/// "Image" grows over the whole width, and becomes narrow again.
class HorizontalScaleTransition final : public SceneTransitionBase {
 public:
  Engine::Tween Show() override;
  Engine::Tween Hide() override;

 protected:
  void Bind(Engine::Fields& fields) override;

 private:
  Engine::Ref<Engine::Object> _image;
  // Starting values, which Bind hands on by reference. InQuad ends fast and OutQuad begins fast,
  // so the image moves quickest near its full width both ways.
  Engine::Seconds _in_duration{0.36};
  Engine::Ease _in_ease = Engine::Ease::InQuad;
  Engine::Seconds _out_duration{0.36};
  Engine::Ease _out_ease = Engine::Ease::OutQuad;
};

}  // namespace Qtr::Systems::SceneLoading::Transitions
