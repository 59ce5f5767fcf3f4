/*
 * Two behaviours whose Run starts a scale tween on their owner and hands it to the caller.
 */
#pragma once

#include "framework/screens/display_behaviour_base.h"

namespace Qtr::Popups::Behaviours {

class ScaleInDisplayBehaviour final : public ShowBehaviour {
 public:
  Engine::Tween Run() override;
};

class ScaleOutDisplayBehaviour final : public HideBehaviour {
 public:
  Engine::Tween Run() override;
};

}  // namespace Qtr::Popups::Behaviours
