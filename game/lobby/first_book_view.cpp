/*
 * Plays the opening of a book as three animations that Open awaits in turn: the cover rises from
 * the table, unfolds into pages that show a photo, and returns. Rise must come first, because it
 * notes the small scale that Return shrinks the cover to. Positions and the veil's alpha as laid
 * out serve as targets, so they are read before they are changed.
 */
#include "game/lobby/first_book_view.h"

#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/storage/texts.h"
#include "game/lobby/episode_name.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/sounds/audio_player.h"
#include "game/shell/sounds/haptic_player.h"

namespace Glintara::Views::Lobby {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<FirstBookView> Tag("FirstBookView");

namespace {

constexpr auto FirstBook = "book_1";
// Full height but no width: scaling to and from this makes cover and pages seem to turn edge-on in
// place of each other.
constexpr Vector2 Folded{0, 1};

}  // namespace

Task<> FirstBookView::Open(Ref<Image> on_table) {
  const auto& episodes = Data::EpisodesModel::Current();
  // Without loaded episodes, the title keeps the text it has.
  if (episodes.IsLoaded()) _title->SetText(EpisodeName(episodes.Episodes()[1]));
  Owner().SetActive(true);
  // Hidden by alpha alone, since its object still supplies the place for Rise and Return.
  on_table->SetAlpha(0);
  co_await Rise(on_table->Owner());
  co_await Unfold();
  co_await Return(on_table->Owner());
  // The new picture is set while the image is still invisible, so the old book doesn't flash up
  // again.
  on_table->SetPicture(FirstBook);
  on_table->SetAlpha(1);
}

/// While light covers it, the old book is replaced by the new one.
Tween FirstBookView::Rise(const Object& on_table) {
  Object& cover = _cover->Owner();
  const Vector2 place = cover.Position();
  // A table image 150 wide and a cover 600 wide give 0.25, so the cover starts out as wide as the
  // book it stands in for.
  _small = on_table.Size().x / cover.Size().x;
  cover.SetPosition(on_table.Position());
  cover.SetScale(_small);
  _pages->SetScale(Folded);
  _photo->SetScale(0);
  _light->SetScale(0);
  const float darkness = _veil->Alpha();
  _veil->SetAlpha(0);
  return Sequence()
      .Append(Tween::Fade(*_veil, darkness, 0.4s))
      .Join(Tween::Move(cover, place, 0.8s).SetEase(Ease::OutCubic))
      .Join(Tween::Scale(cover, 1, 0.8s).SetEase(Ease::OutBack))
      .Join(Tween::Scale(*_light, 1, 0.8s).SetEase(Ease::OutCubic))
      .Append(Tween::ShakeRotation(cover, 5, 0.5s))
      .Call([this] {
        _cover->SetPicture(FirstBook);
        Sparkle();
      })
      .Append(Tween::PunchScale(cover, {0.14f, 0.14f}, 0.4s))
      .Wait(0.4s)
      .LinkTo(*this);
}

Tween FirstBookView::Unfold() {
  const Vector2 place = _photo->AnchoredPosition();
  // The photo starts at the pages and goes back there at the end, so it seems to come out of the
  // book.
  _photo->SetAnchoredPosition(_pages->AnchoredPosition());
  return Sequence()
      .Append(Tween::Scale(_cover->Owner(), Folded, 0.16s).SetEase(Ease::InQuad))
      .Append(Tween::Scale(*_pages, 1, 0.4s).SetEase(Ease::OutBack))
      .Call([this] {
        Sparkle();
        _speech->Say(Texts::Current().Get("Talk/book_bird"));
      })
      .Append(Tween::MoveAnchored(*_photo, place, 0.6s).SetEase(Ease::OutBack))
      .Join(Tween::Scale(*_photo, 1, 0.6s).SetEase(Ease::OutCubic))
      .Wait(3s)
      .Call([this] { _speech->Hush(); })
      .Append(Tween::MoveAnchored(*_photo, _pages->AnchoredPosition(), 0.3s).SetEase(Ease::InCubic))
      .Join(Tween::Scale(*_photo, 0, 0.3s).SetEase(Ease::InCubic))
      .Append(Tween::Scale(*_pages, Folded, 0.16s).SetEase(Ease::InQuad))
      .Append(Tween::Scale(_cover->Owner(), 1, 0.2s).SetEase(Ease::OutQuad))
      .LinkTo(*this);
}

Tween FirstBookView::Return(const Object& on_table) {
  Object& cover = _cover->Owner();
  // The last punch is multiplied by the small scale to stay in proportion: at 0.25, 0.08 becomes
  // 0.02. The veil stops taking touches once it has faded.
  return Sequence()
      .Append(Tween::Move(cover, on_table.Position(), 0.5s).SetEase(Ease::InCubic))
      .Join(Tween::Scale(cover, _small, 0.5s).SetEase(Ease::InCubic))
      .Join(Tween::Scale(*_light, 0, 0.4s))
      .Join(Tween::Fade(*_veil, 0, 0.5s))
      .Call([this] { _veil->SetTouchable(false); })
      .Append(Tween::PunchScale(cover, Vector2{0.08f, -0.08f} * _small, 0.3s))
      .LinkTo(*this);
}

void FirstBookView::Sparkle() {
  Systems::Audio::AudioPlayer::PlaySfx(Systems::Audio::SoundType::PowerUpCreate);
  Common::HapticPlayer::PlayHaptic(HapticPreset::HeavyImpact);
  _effects->Emit(*_pages, {.picture = "fx_spark",
                           .count = 26,
                           .over = 0.4s,
                           .life = 1.3s,
                           .fade = 0.4s,
                           .size = {44, 100},
                           .end_size = 0,
                           .distance = {320, 700},
                           .fall = 140,
                           .turn = 180});
}

}  // namespace Glintara::Views::Lobby
