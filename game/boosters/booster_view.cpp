/*
 * Works out one state from the player's episode and stock, then sets each part of the view from
 * that state and the booster's data. `Show` reads the models only when called, so it has to be
 * called again after they change. Light and check mark are set apart from it.
 */
#include "game/boosters/booster_view.h"

#include <chrono>

#include "core/text/text.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/tweens/tween.h"
#include "engine/storage/texts.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/user_data_model.h"

namespace Glintara::Views::Boosters {

using namespace Engine;
using namespace std::chrono_literals;
using Data::BoostersModel;

const LayoutTag<BoosterView> Tag("BoosterView");

namespace {

constexpr float UnavailableAlpha = 0.42f;

BoosterView::State StateOf(const Data::Booster& booster, int count) {
  using enum BoosterView::State;
  // The lock comes first: at episode 3, a booster with episode 5 is locked even if it is a default
  // one or the player already has some.
  if (Data::UserDataModel::Current().EpisodeIndex() < booster.EpisodeIndex) return Locked;
  return booster.IsDefault || count > 0 ? InStock : SoldOut;
}

}  // namespace

void BoosterView::Show(const Data::Booster& booster) {
  const int count = BoostersModel::Current().GetBoosterCount(booster.Id);
  _booster = booster;
  _state = StateOf(booster, count);

  const auto look = BoostersModel::Current().GetBoosterData(booster.Id);
  _icon->SetPicture(look.Image);
  _icon->SetAlpha(_state == State::InStock ? 1 : UnavailableAlpha);
  _light->SetPicture(look.Slot);
  _lock->SetActive(_state == State::Locked);
  _stock->SetActive(_state == State::InStock);
  _endless->SetActive(booster.IsDefault);
  _count->SetText(booster.IsDefault ? "" : std::to_string(count));
  _episode->Owner().SetActive(_state == State::Locked);
  _episode->SetText(
      Qorvel::Core::Format("{0} {1}", Texts::Current().Get("Lobby/episode"), booster.EpisodeIndex));
  _sold_out->SetActive(_state == State::SoldOut);
  // The state `InStock` doesn't hide this button, so the player can buy more before running out. A
  // default booster never needs buying.
  _buy->Owner().SetActive(_state != State::Locked && IsForSale() && !booster.IsDefault);
}

void BoosterView::SetLit(bool is_lit) {
  _light->Owner().SetActive(is_lit);
}

void BoosterView::SetChosen(bool is_chosen) {
  // This is read before the check mark changes below. Choosing a booster that is already chosen
  // thus doesn't punch the icon again.
  const bool is_new = is_chosen && !_check->IsActive();
  SetLit(is_chosen);
  _check->SetActive(is_chosen);
  if (is_new) Tween::PunchScale(_icon->Owner(), {0.2f, 0.2f}, 0.4s).LinkTo(*this);
}

}  // namespace Glintara::Views::Boosters
