/*
 * Decides whether the table shows a book or the league badge, and animates the change to a new
 * episode's book. If the episode has just increased, the view starts with the previous book, and
 * `ShowNewEpisode` exchanges it later. The badge is set once at creation and again with each
 * league signal until the view is destroyed.
 */
#include "game/lobby/book_view.h"

#include <algorithm>
#include <string>

#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tween.h"
#include "game/meta/league/league_look.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/models/league_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/league_signals.h"

namespace Glintara::Views::Lobby {

using namespace Engine;
using namespace std::chrono_literals;
using Data::EpisodesModel;
using Data::UserDataModel;
using Pennoro::Core::Signals::SignalBus;

const LayoutTag<BookView> Tag("BookView");

namespace {

constexpr auto Gilt = Color::FromHex(0xFFC95A);

std::string BookOf(int episode) {
  return Qorvel::Core::Format("book_{0}", episode);
}

}  // namespace

void BookView::OnCreate() {
  const auto& user = UserDataModel::Current();
  const auto& episodes = EpisodesModel::Current();
  // With an increase to index 3, `book_2` is shown until the animation swaps it. The check for an
  // index above 0 keeps the first episode from asking for `book_-1`.
  const bool is_new = episodes.IsEpisodeIncreased() && user.EpisodeIndex() > 0;
  _book->SetPicture(BookOf(user.EpisodeIndex() - (is_new ? 1 : 0)));

  const bool plays_in_leagues = user.HasFinishedAllEpisodes();
  _badge->Owner().SetActive(plays_in_leagues);
  _book->Owner().SetActive(!plays_in_leagues);
  ShowLeague();
  UntilDestroyed() +=
      SignalBus::Get<Config::LeagueInfoUpdatedSignal>().AddListener([this] { ShowLeague(); });
}

void BookView::ShowLeague() {
  _badge->SetPicture(League::LookOf(Data::LeagueModel::Current().UserLeague()).Badge);
}

Task<> BookView::ShowNewEpisode() {
  Object& book = _book->Owner();
  // Both moves go to absolute heights derived from this one, so the book comes down exactly where
  // it stood.
  const float rest = book.AnchoredPosition().y;
  constexpr float Lift = 90;
  co_await Sequence()
      .Append(Tween::MoveAnchoredY(book, rest + Lift, 0.5s).SetEase(Ease::OutCubic))
      .Append(Tween::Scale(book, {0, 1}, 0.2s).SetEase(Ease::InQuad))
      .Call([this, &book] {
        // The book has a width of 0 at this moment, so nobody sees the picture change. The rings
        // and sparks start together with the swap, just before the new book unfolds.
        _book->SetPicture(BookOf(UserDataModel::Current().EpisodeIndex()));
        _effects->Emit(book, {.picture = "fx_ring",
                              .color = Gilt,
                              .life = 0.5s,
                              .fade = 0.4s,
                              .size = 120,
                              .end_size = 560});
        _effects->Emit(book, {.picture = "fx_spark",
                              .count = 14,
                              .life = 0.9s,
                              .fade = 0.3s,
                              .size = {40, 84},
                              .end_size = 0,
                              .distance = {160, 330},
                              .fall = 80,
                              .turn = 180});
      })
      .Append(Tween::Scale(book, 1, 0.3s).SetEase(Ease::OutBack))
      .Wait(0.6s)
      .Append(Tween::MoveAnchoredY(book, rest, 0.35s).SetEase(Ease::InCubic))
      .Append(Tween::PunchScale(book, {0.08f, -0.08f}, 0.3s))
      .Wait(0.3s)
      .LinkTo(*this);
}

}  // namespace Glintara::Views::Lobby
