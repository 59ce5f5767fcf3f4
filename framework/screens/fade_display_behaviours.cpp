/*
 * Fades an object in or out through the alpha of its CanvasGroup, which is added on first use if
 * there is none.
 */
#include "framework/screens/fade_display_behaviours.h"

#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"

namespace Qtr::Popups::Behaviours {

using namespace Engine;

const LayoutTag<FadeInDisplayBehaviour> InTag("FadeIn");
const LayoutTag<FadeOutDisplayBehaviour> OutTag("FadeOut");

namespace {

CanvasGroup& GroupOf(Object& object) {
  CanvasGroup* group = object.Get<CanvasGroup>();
  return group ? *group : object.Add<CanvasGroup>();
}

}  // namespace

Tween FadeInDisplayBehaviour::Run() {
  CanvasGroup& group = GroupOf(Owner());
  // Without this, a group already at alpha 1 would have nothing to fade.
  group.SetAlpha(Info().StartValue);
  return Tween::Fade(group, 1, Info().Duration).SetEase(Info().Easing);
}

Tween FadeOutDisplayBehaviour::Run() {
  // Fades from the present alpha; StartValue isn't read.
  return Tween::Fade(GroupOf(Owner()), 0, Info().Duration).SetEase(Info().Easing);
}

}  // namespace Qtr::Popups::Behaviours
