/*
 * Fills a panel with up to four gifts, from a reward or from the bonuses of a day, and reports
 * where they lie so that they can fly off from there. Both Show overloads hand their gifts to Add,
 * which puts each into _gifts and makes its object in the row in the same step, so that an index
 * means the same gift in both. Add reads _is_pale, which is why a day's Show sets it before its
 * loop.
 */
#include "game/meta/gifts/gift_panel.h"

#include <algorithm>
#include <ranges>

#include "engine/stage/graphics/row.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "framework/display/text_utils.h"
#include "game/match3/moves/booster_type.h"

namespace Glintara::Views::Popup {

using namespace Engine;
using namespace std::chrono_literals;
using Core::Match3::BoosterClass;
using Core::Match3::EBoosterType;
using Data::ERewardType;

const LayoutTag<GiftPanel> Tag("GiftPanel");

namespace {

constexpr std::size_t MostGifts = 4;

std::string CountText(std::int64_t count) {
  return "+" + Qtr::Utils::TextUtils::FormatCount(count);
}

}  // namespace

void GiftPanel::Bind(Fields& fields) {
  fields.Value("to-come", _picture_to_come);
  fields.Value("largest", _largest);
  _panel = Owner().Get<Image>();
}

void GiftPanel::Show(const Data::Reward& reward) {
  _panel->SetPicture("booster_slot_yellow");
  for (const auto& booster : reward.BoosterRewards | std::views::take(MostGifts)) {
    Add({.Type = EEffectType::Booster,
         .Booster = booster.BoosterType,
         .Count = CountText(booster.Count)});
  }
  if (reward.IsStreakMode) Add({.Type = EEffectType::Streak});
  if (reward.CoinAward > 0) Add({.Type = EEffectType::Coin, .Count = CountText(reward.CoinAward)});
  _breath =
      Tween::Scale(Owner(), 1.03f, 0.8s).SetLoops(Tween::Endless, Loop::ThereAndBack).LinkTo(*this);
}

void GiftPanel::Leave() {
  // The endless tween scales the same object that is about to shrink, and would pull against it.
  _breath.Kill();
  Tween::Scale(*_check, 0, 0.15s).SetEase(Ease::InBack).LinkTo(*this);
  Sequence().Wait(0.1s).Append(Tween::Scale(Owner(), 0, 0.25s).SetEase(Ease::InQuad)).LinkTo(*this);
}

void GiftPanel::Show(const std::vector<Data::Bonus>& bonuses, Day day) {
  const bool is_collected = day == Day::Collected;
  _panel->SetPicture(is_collected ? "panel_well" : _picture_to_come);
  _contents->SetAlpha(is_collected ? 0.47f : 1);
  _check->SetActive(is_collected);
  _is_pale = is_collected || _picture_to_come == "day_card";
  for (const Data::Bonus& bonus : bonuses | std::views::take(MostGifts)) {
    if (bonus.BonusType == ERewardType::Coin) {
      Add({.Type = EEffectType::Coin, .Count = CountText(bonus.Amount)});
    } else if (bonus.BonusType == ERewardType::Booster) {
      // Attack boosters are shown as Ice, the other classes as Hammer. Count stays empty, so Add
      // sets the icon lower.
      Add({.Type = EEffectType::Booster,
           .Booster =
               bonus.Type == BoosterClass::Attack ? EBoosterType::Ice : EBoosterType::Hammer});
    } else if (bonus.BonusType == ERewardType::Streak) {
      Add({.Type = EEffectType::Streak});
    }
  }
}

void GiftPanel::Add(const Gift& gift) {
  _gifts.push_back(gift);
  Object& shown = _gift.Make(*_row);
  Object& icon = *shown.Child("Icon");
  icon.Get<Image>()->SetPicture(PictureOf(gift));
  // Without a number the icon moves to where it has equal room above and below, if it hangs from
  // the top: 100 high in a gift of 140, it goes to -20.
  if (gift.Count.empty()) icon.SetAnchoredPosition({0, (icon.Size().y - shown.Size().y) / 2});
  Text& count = *shown.Child("Count")->Get<Text>();
  count.SetText(gift.Count);
  if (_is_pale) {
    count.SetColor(Color::FromHex(0x3A2470));
    count.SetOutline({});
  }

  // Makes the gifts smaller when they are too many for the panel.
  constexpr float Margin = 24;
  _row->Get<Row>()->LayOut();
  // Needs the width that LayOut has just given the row. A panel 300 wide has room for 252: a row
  // of 360 is scaled to 0.7, while one of 200 would get 1.26 and stops at _largest.
  _row->SetScale(std::min((Owner().Size().x - 2 * Margin) / _row->Size().x, _largest));
}

std::vector<Gift> GiftPanel::Gifts() const {
  std::vector<Gift> gifts = _gifts;
  for (std::size_t i = 0; i < gifts.size(); ++i) {
    const Object& icon = *_row->Children()[i]->Child("Icon");
    gifts[i].Place = icon.Position();
    // Size leaves the scale out, so the row's scale is put in here.
    gifts[i].Size = icon.Size() * _row->Scale().x;
  }
  return gifts;
}

}  // namespace Glintara::Views::Popup
