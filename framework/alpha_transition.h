/*
 * Declares a scene transition made of one image and two fade times, which Bind connects to the
 * layout before Show and Hide use them.
 */
#pragma once

#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/ref.h"
#include "framework/scene_transition_base.h"

namespace Qtr::Systems::SceneLoading::Transitions {

/// The picture "Image" fades in and out.
class AlphaTransition final : public SceneTransitionBase {
 public:
  Engine::Tween Show() override;
  Engine::Tween Hide() override;

 protected:
  void Bind(Engine::Fields& fields) override;

 private:
  Engine::Ref<Engine::Image> _image;
  // This stays the time when the layout sets none.
  Engine::Seconds _in_duration{0.36};
  Engine::Seconds _out_duration{0.36};
};

}  // namespace Qtr::Systems::SceneLoading::Transitions
