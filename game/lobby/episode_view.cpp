/*
 * Fills one row with a photo, title and lock, booster slots, a progress fill and a trophy count.
 * Both public methods settle whether the row is locked and pass that on to the same two helpers,
 * so episodes and leagues dim alike. The lock depends on the episode index for episodes and on
 * trophies for the leagues.
 */
#include "game/lobby/episode_view.h"

#include <algorithm>
#include <cstddef>
#include <utility>

#include "core/text/text.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/storage/texts.h"
#include "framework/display/text_utils.h"
#include "game/lobby/episode_name.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/models/user_data_model.h"

namespace Glintara::Views::Lobby {

using namespace Engine;
using Data::UserDataModel;

const LayoutTag<EpisodeView> Tag("EpisodeView");

namespace {

constexpr auto Locked = Color::FromHex(0x8C7FC8);

/// The part of the episode that the player has completed, from 0 to 1.
float PartOf(const Data::Episode& episode, std::int64_t trophies) {
  // With bounds 100 and 300, 150 trophies give 50 / 200 = 0.25. Equal bounds are caught by one of
  // these two returns, so the division never meets a zero.
  if (trophies <= episode.TrophyLower) return 0;
  if (trophies >= episode.TrophyUpper) return 1;
  return static_cast<float>(trophies - episode.TrophyLower) /
         static_cast<float>(episode.TrophyUpper - episode.TrophyLower);
}

}  // namespace

void EpisodeView::Show(const Data::Episode& episode) {
  const int last = Data::EpisodesModel::LastEpisode;
  // A number beyond the last episode takes the last one's picture, tilt, lock and boosters; name
  // and trophies still come from the episode itself.
  const int number = std::clamp(episode.EpisodeNumber, 0, last);
  const bool is_locked = UserDataModel::Current().EpisodeIndex() < number;
  constexpr float Tilt = 2;
  _photo->SetRotation(number % 2 == 0 ? Tilt : -Tilt);
  ShowPhoto(Qorvel::Core::Format("episode_{0}", number), EpisodeName(episode), is_locked);
  ShowBoosters(Data::BoostersModel::Current().GetEpisodeBoosters(number), is_locked);
  _fill->SetFillAmount(PartOf(episode, UserDataModel::Current().Trophy()));
  _trophies->SetText(Qtr::Utils::TextUtils::FormatCount(episode.TrophyLower));
}

void EpisodeView::ShowLeague(int trophies) {
  _photo->SetRotation(-2);
  const bool is_locked = UserDataModel::Current().Trophy() < trophies;
  ShowPhoto("episode_league", Texts::Current().Get("Lobby/travellers_league"), is_locked);
  ShowBoosters({}, is_locked);
  _fill->SetFillAmount(0);
  _trophies->SetText(Qtr::Utils::TextUtils::FormatCount(trophies));
}

void EpisodeView::ShowPhoto(const std::string& picture, std::string title, bool is_locked) {
  _picture->SetPicture(picture);
  _picture->SetColor(is_locked ? Locked : Color());
  _lock->SetActive(is_locked);
  _title->SetText(std::move(title));
  _title->SetAlpha(is_locked ? 0.65f : 1);
}

void EpisodeView::ShowBoosters(const std::vector<Core::Match3::EBoosterType>& boosters,
                               bool is_locked) {
  for (const auto booster : boosters) {
    const auto look = Data::BoostersModel::Current().GetBoosterData(booster);
    const Object& slot = _booster.Make(*_boosters);
    // A locked row gives each booster the same plain slot but still shows its image, faded.
    slot.Get<Image>()->SetPicture(is_locked ? "booster_slot" : look.Slot);
    auto& icon = *slot.Child("Icon")->Get<Image>();
    icon.SetPicture(look.Image);
    icon.SetAlpha(is_locked ? 0.42f : 1);
  }
  constexpr std::size_t Room = 3;  // for more, all are smaller
  // Five boosters give a scale of 3 / 5 = 0.6; up to three leave the scale as it is.
  if (boosters.size() > Room) _boosters->SetScale(Room / static_cast<float>(boosters.size()));
}

}  // namespace Glintara::Views::Lobby
