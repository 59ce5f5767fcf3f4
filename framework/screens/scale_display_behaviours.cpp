/*
 * Both tweens take duration and easing from Info(), but showing first jumps to StartValue, while
 * hiding starts from the present scale, so a half-grown object shrinks without a jump.
 */
#include "framework/screens/scale_display_behaviours.h"

#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"

namespace Qtr::Popups::Behaviours {

using namespace Engine;

const LayoutTag<ScaleInDisplayBehaviour> InTag("ScaleIn");
const LayoutTag<ScaleOutDisplayBehaviour> OutTag("ScaleOut");

Tween ScaleInDisplayBehaviour::Run() {
  Owner().SetScale(Info().StartValue);
  return Tween::Scale(Owner(), 1, Info().Duration).SetEase(Info().Easing);
}

Tween ScaleOutDisplayBehaviour::Run() {
  return Tween::Scale(Owner(), 0, Info().Duration).SetEase(Info().Easing);
}

}  // namespace Qtr::Popups::Behaviours
