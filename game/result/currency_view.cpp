/*
 * Shows one kind of reward and counts it up. Show prepares both badges, fades the group in with
 * the base amount, then awaits Multiply for the streak and after it for the league, so the second
 * count starts where the first ended. A multiplier of 1 or less has no badge and takes no time.
 */
#include "game/result/currency_view.h"

#include <cstdlib>

#include "core/text/text.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tween.h"
#include "framework/display/text_utils.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<CurrencyView> Tag("CurrencyView");

Task<> CurrencyView::Show(std::string picture, MatchReward reward) {
  Owner().SetActive(true);
  _icon->SetPicture(picture);
  Prepare(_streak, reward.StreakMultiplier);
  Prepare(_league, reward.LeagueMultiplier);
  // The total is set just to measure its width; the base replaces it before the fade begins.
  ShowAmount(reward.Total());
  _amount->Owner().SetSize({_amount->Width(), _amount->Owner().Size().y});  // it has room to grow
  ShowAmount(reward.Base);

  auto& group = *Owner().Get<CanvasGroup>();
  group.SetAlpha(0);
  co_await Tween::Fade(group, 1, 0.25s);
  co_await Multiply(_streak, reward.Base, reward.StreakMultiplier);
  // With a base of 10, a streak of 2 and a league of 3, the first count runs from 10 to 20, this
  // one from 20 to 60.
  co_await Multiply(_league, reward.Base * reward.StreakMultiplier, reward.LeagueMultiplier);
}

void CurrencyView::Prepare(const Badge& badge, std::int64_t multiplier) {
  badge.object->SetActive(multiplier > 1);
  badge.object->SetScale(0);
  badge.text->SetText(Qorvel::Core::Format("×{0}", multiplier));
}

Task<> CurrencyView::Multiply(const Badge& badge, std::int64_t amount, std::int64_t multiplier) {
  if (multiplier <= 1) co_return;
  co_await Tween::Scale(*badge.object, 1, 0.3s).SetEase(Ease::OutBack);
  for (int step = 1; step <= CountSteps; ++step) {
    ShowAmount(CountUp(amount, amount * multiplier, step));
    _amount->Owner().SetScale(1.12f);
    co_await Tween::Scale(_amount->Owner(), 1, 0.07s);
  }
}

void CurrencyView::ShowAmount(std::int64_t amount) {
  // The sign is put in front by hand, so the count is formatted from the absolute value; zero gets
  // no sign.
  const char* const sign = amount < 0 ? "−" : amount > 0 ? "+" : "";
  _amount->SetText(sign + Qtr::Utils::TextUtils::FormatCount(std::abs(amount)));
}

}  // namespace Glintara::Views::Game
