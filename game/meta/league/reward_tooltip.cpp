/*
 * Lists the rewards of a chest in a box that springs open, waits for a touch, then shrinks and
 * destroys its owner. Show adds the rows, while OnStart and OnUpdate share one tween that tells
 * whether the box is still moving.
 */
#include "game/meta/league/reward_tooltip.h"

#include "core/text/text.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/touch/touches.h"
#include "framework/display/text_utils.h"
#include "game/match3/moves/booster_type.h"

namespace Glintara::Views::League {

using namespace Engine;
using namespace std::chrono_literals;
using Core::Match3::BoosterClass;

const LayoutTag<RewardTooltip> Tag("RewardTooltip");

void RewardTooltip::Show(const Data::LeagueRewardDefinition& definition) {
  for (const Data::Bonus& reward : definition.Reward) {
    const Object& row = _reward.Make(*_rewards);
    // The box grows with its content: three rows of height 40 make it 120 higher.
    Owner().SetSize(Owner().Size() + Vector2{0, row.Size().y});
    // A positive Amount makes the reward coins, whatever its Type says. Otherwise Type picks the
    // box, and Count is shown instead.
    const bool is_coins = reward.Amount > 0;
    const bool is_attack = reward.Type == BoosterClass::Attack;
    row.Child("Icon")->Get<Image>()->SetPicture(is_coins    ? "icon_coin"
                                                : is_attack ? "box_attack"
                                                            : "box_score");
    row.Child("Amount")->Get<Text>()->SetText(
        is_coins ? Qtr::Utils::TextUtils::FormatCount(reward.Amount)
                 : Qorvel::Core::Format("×{0}", reward.Count));
  }
}

void RewardTooltip::OnStart() {
  Owner().SetScale(0);
  _motion = Tween::Scale(Owner(), 1, 0.25s).SetEase(Ease::OutBounce);
}

void RewardTooltip::OnUpdate() {
  // Touches during a motion are ignored, so the opening is not cut short and the closing is not
  // started twice.
  if (_motion.IsActive() || Touches::Current().Count() == 0) return;
  _motion = Tween::Scale(Owner(), 0, 0.1s).SetEase(Ease::InSine).OnComplete([this] {
    Owner().Destroy();
  });
}

}  // namespace Glintara::Views::League
