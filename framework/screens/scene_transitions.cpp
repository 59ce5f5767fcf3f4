#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "framework/screens/scene_transition_base.h"

namespace Qtr::Systems::SceneLoading::Transitions {

using namespace Engine;

namespace {

/// Fades in and out.
class AlphaTransition final : public SceneTransitionBase {
  Tween Cover(float part, Seconds duration) override {
    return Tween::Fade(Picture(), part, duration);
  }
};

/// Grows over the whole width, and becomes narrow again.
class HorizontalScaleTransition final : public SceneTransitionBase {
  Tween Cover(float part, Seconds duration) override {
    return Tween::Scale(Picture().Owner(), {part, 1}, duration);
  }
};

const LayoutTag<AlphaTransition> AlphaTag("AlphaTransition");
const LayoutTag<HorizontalScaleTransition> HorizontalScaleTag("HorizontalScaleTransition");

}  // namespace

}  // namespace Qtr::Systems::SceneLoading::Transitions
