#include "framework/screens/scene_transitions.h"

#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"

namespace Qtr::Systems::SceneLoading::Transitions {

using namespace Engine;

const LayoutTag<AlphaTransition> AlphaTag("AlphaTransition");
const LayoutTag<HorizontalScaleTransition> HorizontalScaleTag("HorizontalScaleTransition");

Tween AlphaTransition::Cover(float part, Seconds duration) {
  return Tween::Fade(Picture(), part, duration);
}

Tween HorizontalScaleTransition::Cover(float part, Seconds duration) {
  return Tween::Scale(Picture().Owner(), {part, 1}, duration);
}

}  // namespace Qtr::Systems::SceneLoading::Transitions
