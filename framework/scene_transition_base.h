#pragma once

#include "engine/stage/objects/component.h"
#include "engine/stage/tweens/tween.h"

namespace Qtr::Systems::SceneLoading::Transitions {

/// Covers the screen while scenes change. It is on a canvas above theirs, which isn't active
/// otherwise.
class SceneTransitionBase : public Engine::Component {
 public:
  virtual Engine::Tween Show() = 0;
  virtual Engine::Tween Hide() = 0;
};

}  // namespace Qtr::Systems::SceneLoading::Transitions
