/*
 * Gives layouts four animations by name for popups or their parts, each a tween on the object that
 * carries it.
 */
#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "framework/screens/display_behaviour_base.h"

namespace Qtr::Popups::Behaviours {

using namespace Engine;

namespace {

class ScaleInDisplayBehaviour final : public ShowBehaviour {
 public:
  Tween Run() override {
    // Set before the tween is made: an object already at scale 1 would otherwise have nothing to
    // grow.
    Owner().SetScale(Info().StartValue);
    return Tween::Scale(Owner(), 1, Info().Duration).SetEase(Info().Easing);
  }
};

class ScaleOutDisplayBehaviour final : public HideBehaviour {
 public:
  // StartValue plays no part: the object shrinks from the scale it has, even if its show animation
  // was cut short.
  Tween Run() override { return Tween::Scale(Owner(), 0, Info().Duration).SetEase(Info().Easing); }
};

// Reuses a group that is already there, such as the one PopupBase::SetTouchable adds, so alpha and
// touchability sit on the same component.
CanvasGroup& GroupOf(Object& object) {
  CanvasGroup* group = object.Get<CanvasGroup>();
  return group ? *group : object.Add<CanvasGroup>();
}

class FadeInDisplayBehaviour final : public ShowBehaviour {
 public:
  Tween Run() override {
    CanvasGroup& group = GroupOf(Owner());
    group.SetAlpha(Info().StartValue);
    return Tween::Fade(group, 1, Info().Duration).SetEase(Info().Easing);
  }
};

class FadeOutDisplayBehaviour final : public HideBehaviour {
 public:
  Tween Run() override {
    return Tween::Fade(GroupOf(Owner()), 0, Info().Duration).SetEase(Info().Easing);
  }
};

const LayoutTag<ScaleInDisplayBehaviour> ScaleInTag("ScaleIn");
const LayoutTag<ScaleOutDisplayBehaviour> ScaleOutTag("ScaleOut");
const LayoutTag<FadeInDisplayBehaviour> FadeInTag("FadeIn");
const LayoutTag<FadeOutDisplayBehaviour> FadeOutTag("FadeOut");

}  // namespace

}  // namespace Qtr::Popups::Behaviours
