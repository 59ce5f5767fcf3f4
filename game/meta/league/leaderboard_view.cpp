/*
 * Lays out a league table as a list of rows and bars, with an empty entry where the local player's
 * row belongs. Show fills the list and keeps the index of that entry in _my_gap. OnStart scrolls
 * to it once, and OnLayout moves the separate own row along with it. When the local player isn't
 * in the table, the index stays empty and the own row is hidden.
 */
#include "game/meta/league/leaderboard_view.h"

#include <algorithm>

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/touch/scroll.h"
#include "framework/log/qtr_logger.h"

namespace Glintara::Views::League {

using namespace Engine;
using Details = LeaderboardItem::Details;

const LayoutTag<LeaderboardView> Tag("LeaderboardView");

void LeaderboardView::Bind(Fields& fields) {
  fields.Value("details", _details, {{"chest", Details::Chest}, {"way", Details::Way}});
  _list = Owner().Get<List>();
}

void LeaderboardView::Show(const Data::LeaderboardModel& table) {
  _list->Clear();
  _my_gap.reset();
  std::size_t listed = 0;
  const auto add = [&](const Template& kind) {
    _list->Add<Object>(kind, [](Object&) {});
    ++listed;
  };

  const auto count = std::ssize(table.Rows());
  const auto first_to_stay = std::clamp<std::ptrdiff_t>(table.PromotionZone(), 0, count);
  // Going up wins over going down: with 5 players, 3 up and 3 down, this is max(5 - 3, 3) = 3, so
  // both bars lie before the fourth row.
  const auto first_to_fall = std::max(count - table.DemotionZone(), first_to_stay);
  const bool do_some_rise = first_to_stay > 0;
  const bool do_some_fall = 0 < table.DemotionZone() && table.DemotionZone() <= count;
  // Goes one step past the last row, since a bar can also follow it.
  for (std::ptrdiff_t i = 0; i <= count; ++i) {
    if (do_some_rise && i == first_to_stay) add(_bar_up);
    if (do_some_fall && i == first_to_fall) add(_bar_down);
    if (i == count) break;
    const auto& player = table.Rows()[static_cast<std::size_t>(i)];
    if (player.IsLocalUser) {
      _my_gap = listed;
      _mine->Show(player, _details);
      add(_gap);
    } else {
      // The callback holds copies, because the list can make a row later, when a temporary model
      // like the one from LeagueEnd is gone.
      _list->Add<LeaderboardItem>(
          _row, [player, details = _details](LeaderboardItem& row) { row.Show(player, details); });
      ++listed;
    }
  }
  _mine->Owner().SetActive(_my_gap.has_value());
}

void LeaderboardView::OnStart() {
  _mine->Owner().MoveToFront();
  if (!_my_gap) return;
  if (!_mine->HasRank()) {
    return Qtr::Systems::Logging::QtrLogger::Warn(
        "[League]::Local User Leaderboard data hasn't been set yet.");
  }
  constexpr float FromTop = 0.2f;  // so that the next better ones are seen, too
  Owner().Get<Scroll>()->JumpTo(_list->TopOf(*_my_gap) - FromTop * Owner().Size().y);
}

void LeaderboardView::OnLayout() {
  if (!_my_gap) return;
  const float top = std::clamp(_list->TopOf(*_my_gap), 0.0f, LowestTop());
  // y grows upwards, so a distance down from the upper edge is negative.
  _mine->Owner().SetAnchoredPosition({0, -top});
}

float LeaderboardView::LowestTop() const {
  return Owner().Size().y - _mine->Owner().Size().y;
}

}  // namespace Glintara::Views::League
