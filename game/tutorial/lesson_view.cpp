/*
 * Presents one tutorial lesson over the table: it darkens the table, lifts the parts that matter
 * above the veil, and brings in the speech and perhaps a banner. SetTable has to come before Show,
 * which uses the veil and the board found there. Hide undoes the lifting.
 */
#include "game/tutorial/lesson_view.h"

#include "engine/runtime/waits.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/tweens/tween.h"

namespace Glintara::Tutorial {

using namespace Engine;
using namespace std::chrono_literals;
using namespace Views::Game;

const LayoutTag<LessonView> Tag("LessonView");

void LessonView::SetTable(Object& table) {
  _table = table;
  _veil = _table->Child("Veil")->Get<Image>();
  _board = _table->Child("Board")->Get<BoardAnimationController>();
}

Task<> LessonView::Show(Lesson lesson) {
  Owner().SetActive(true);
  for (Object* later : {&_banner->Owner(), &_speech->Owner(), &_tap_to_continue->Owner()}) {
    later->SetActive(false);
  }
  _hand->Hide();
  _hand_from_above->Hide();
  // Kept for HandFor, which picks the hand by the lowest lit tile.
  _lit = lesson.Tiles;
  _is_followed = lesson.IsFollowed;
  _stones->Show(lesson.Stones, _board->Model(), _board->Grid());
  _tiles->Show(lesson.Tiles, _board->Model(), _board->Grid());
  for (const std::string& path : lesson.Parts) Lift(*_table->Child(path));
  _veiling = Tween::Fade(*_veil, 0.75f, 0.4s);
  co_await Delay(0.4s);

  // The bird comes from the side.
  _words->SetKey("Tutorial/" + lesson.Text);
  _speech->SetAlpha(0);
  Object& speech = _speech->Owner();
  speech.SetAnchoredPosition({-70, lesson.Height - 1440});
  speech.SetActive(true);
  Tween::Fade(*_speech, 1, 0.4s);
  Tween::MoveAnchoredX(speech, 0, 0.4s).SetEase(Ease::OutBack);
  if (!lesson.HasBanner) co_return;
  _banner->SetAlpha(0);
  _banner->Owner().SetActive(true);
  Tween::Fade(*_banner, 1, 0.3s).SetDelay(0.5s);
}

Task<> LessonView::WaitForTap() {
  co_await Delay(1s);
  auto& label = *_tap_to_continue->Owner().Get<CanvasGroup>();
  // Made transparent before it becomes active, so it doesn't flash up ahead of the fade.
  label.SetAlpha(0);
  Tween::Fade(label, 1, 0.4s);
  _tap_to_continue->Owner().SetActive(true);
  bool is_tapped = false;
  // The handler writes to a local variable by reference. That works because the coroutine's frame
  // lives on until the wait below is over.
  const Handle tap = _tap_to_continue->OnClick([&] { is_tapped = true; });
  co_await Until([&] { return is_tapped; });
}

void LessonView::Hide() {
  // If another lesson follows, the veil stays dark between the two.
  if (!_is_followed) _veiling = Tween::Fade(*_veil, 0, 0.4s);
  Owner().SetActive(false);
  for (const auto& [part, sorting] : _lifted) part->SetSorting(sorting);
  // Emptied so that the next lesson doesn't restore the parts of this one.
  _lifted.clear();
}

/// The hand points from above, as there is no room below the booster. It doesn't hide the booster's
/// picture and meter.
void LessonView::PointAtBooster(const Object& button) {
  _hand_from_above->Tap(button.ToWorld() * (button.Size() * 0.1f));
}

void LessonView::PointAtTile(int tile) {
  HandFor(tile).Tap(_board->Grid().GetPositionByIndex(tile));
}

void LessonView::PointFromTo(int from, int to) {
  const GridBuilder& grid = _board->Grid();
  HandFor(from).Slide(grid.GetPositionByIndex(from), grid.GetPositionByIndex(to));
}

/// The usual hand covers the rows below the tile. When the lesson shows tiles there, another hand
/// points from above.
PointingHand& LessonView::HandFor(int tile) const {
  const int row = Core::Match3::MatchGrid.CellOf(tile).Row;
  const int lowest_row = Core::Match3::MatchGrid.CellOf(_lit.Lowest()).Row;
  // Rows count upwards. For a tile in row 3 and lit tiles down to row 2, the hand comes from
  // above; if row 3 is the lowest, the usual hand is used.
  return lowest_row < row ? *_hand_from_above : *_hand;
}

void LessonView::Lift(Object& part) {
  Canvas* canvas = part.Get<Canvas>();
  if (!canvas) canvas = &part.Add<Canvas>();
  // Recorded before the change below, or Hide would restore the lifted sorting.
  _lifted.emplace_back(canvas, canvas->GetSorting());
  canvas->SetSorting(Sorting{SortingLayer::UI, 11});
}

}  // namespace Glintara::Tutorial
