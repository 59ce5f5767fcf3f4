#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "framework/screens/display_behaviour_base.h"

namespace Glintara::Views::League {

using namespace Engine;

namespace {

/// A popup of the league bounces in, and becomes visible meanwhile.
class LeagueIntroBehaviour final : public Qtr::Popups::Behaviours::ShowBehaviour {
 public:
  Tween Run() override {
    auto& group = *Owner().Get<CanvasGroup>();  // every popup has one before it is shown
    group.SetAlpha(0);
    Owner().SetScale(0);
    return Sequence()
        .Append(Tween::Fade(group, 1, Info().Duration))
        .Join(Tween::Scale(Owner(), 1, Info().Duration).SetEase(Ease::OutBounce));
  }
};

const LayoutTag<LeagueIntroBehaviour> Tag("LeagueIntro");

}  // namespace

}  // namespace Glintara::Views::League
