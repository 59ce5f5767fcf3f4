#pragma once

#include "framework/screens/scene_transition_base.h"

namespace Qtr::Systems::SceneLoading::Transitions {

/// Fades in and out.
class AlphaTransition final : public SceneTransitionBase {
 protected:
  Engine::Tween Cover(float part, Engine::Seconds duration) override;
};

/// Grows over the whole width, and becomes narrow again.
class HorizontalScaleTransition final : public SceneTransitionBase {
 protected:
  Engine::Tween Cover(float part, Engine::Seconds duration) override;
};

}  // namespace Qtr::Systems::SceneLoading::Transitions
