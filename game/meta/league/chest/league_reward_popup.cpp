/*
 * Leads the player through the opening of a league chest. Present is one coroutine that waits in
 * turn for the chest's animations, for a tap, for each gift and for a last tap, and then sends the
 * gifts off and closes the popup. SetData has to come before OnStart, which reports the claim and
 * starts Present.
 */
#include "game/meta/league/chest/league_reward_popup.h"

#include <algorithm>

#include "core/text/text.h"
#include "engine/runtime/waits.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "framework/log/qtr_logger.h"
#include "game/flights/rows_of_three.h"
#include "game/tracking/league_tracking_helper.h"

namespace Glintara::Views::League {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<LeagueRewardPopup> Tag("LeagueRewardPopup");

namespace {

constexpr Vector2 GiftStep{280, 300};  // the distance between neighbours

}  // namespace

void LeagueRewardPopup::SetData(const Data::LeagueRewardClaimResponse& claim) {
  _claim = claim;
  _rewards = RewardsOf(claim);
  _chest->Show(claim.Rewards.front().ChestType);
}

void LeagueRewardPopup::OnStart() {
  Tracking::LeagueTrackingHelper::LeagueEnded(_claim);
  // The click only disables the button, and that is the sign NextTap waits for.
  UntilDestroyed() += _tap->OnClick([this] { _tap->SetInteractable(false); });
  Present();
}

Task<> LeagueRewardPopup::Present() {
  co_await _chest->DropIn();
  _chest->Lure();
  Handle hint = Invite(*_tap_to_open);
  co_await NextTap();
  hint.End();
  Tween::Fade(*_tap_to_open, 0, 0.1s);
  Tween::MoveAnchoredY(*_rays, -360, 0.35s).SetEase(Ease::InOutCubic);
  co_await _chest->StepBack();

  constexpr std::size_t MostGifts = 6;  // the screen has no room for more; the player gets all
  if (_rewards.size() > MostGifts) {
    Qtr::Systems::Logging::QtrLogger::Warn(Qorvel::Core::Format(
        "[FlexibleRewardLayoutController] No suitable layout for {0} items!..", _rewards.size()));
  }
  const std::size_t count = std::min(_rewards.size(), MostGifts);
  for (std::size_t i = 0; i < count; ++i) co_await ShowGift(i, count);
  // The rays go to the middle between the first row and the last. With 5 gifts there are two rows,
  // 300 apart, so that is 150 from the first. There must be a gift, or count - 1 would wrap
  // around.
  const float last_row = PlaceInRowsOfThree(count - 1, count, GiftStep).y;
  const float middle_of_gifts =
      _places->Position().y + _places->ToWorld().Direction({0, last_row / 2}).y;
  Tween::MoveY(*_rays, middle_of_gifts, 0.7s).SetEase(Ease::InOutCubic);
  co_await _chest->Leave();
  hint = Invite(*_tap_to_claim);
  co_await NextTap();
  for (const auto& gift : _gifts) gift->FlyOff();
  Dismiss(ChestAnswer::Claimed);
}

Task<> LeagueRewardPopup::ShowGift(std::size_t index, std::size_t count) {
  co_await _chest->Open();
  auto& gift = *_gift.Make(*_places).Get<GiftView>();
  _gifts.emplace_back(gift);
  gift.Show(_rewards[index]);
  // Rise takes 1.3 s, by which time the chest has closed and come to rest for the next Open.
  co_await gift.Rise(_chest->Mouth(), PlaceInRowsOfThree(index, count, GiftStep));
}

Task<> LeagueRewardPopup::NextTap() {
  _tap->SetInteractable(true);
  return Until([this] { return !_tap->IsInteractable(); });
}

/// Shows the hint, which swells and shrinks until the handle ends.
Handle LeagueRewardPopup::Invite(Text& hint) {
  Tween::Fade(hint, 1, 0.25s);
  return Tween::Scale(hint.Owner(), 1.06f, 0.7s)
      .SetEase(Ease::InOutSine)
      .SetLoops(Tween::Endless, Loop::ThereAndBack);
}

}  // namespace Glintara::Views::League
