#include "game/session/ftue_helper.h"

#include <algorithm>

#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/tweens/tween.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace Core::Match3;
using namespace std::chrono_literals;

const LayoutTag<FtueHelper> Tag("FtueHelper");

void FtueHelper::PointAt(const Object& button) {
  if (!Owner().IsActive()) Tap(button.Position());
}

void FtueHelper::WaitForMove(const Board& board, const GridBuilder& grid) {
  constexpr Seconds Patience{5};
  if (Owner().IsActive()) return;
  _rest += Clock::Current().UnscaledDeltaTime();
  if (_rest < Patience) return;
  _rest = 0s;

  const BoardState state(board);
  const TileSet power_ups = state.PowerUps();
  if (!power_ups.IsEmpty()) return Tap(grid.GetPositionByIndex(power_ups.Lowest()));
  const auto& moves = _move_finder.FindValidMoves(state);
  const auto best = std::ranges::max_element(moves, {}, &PossibleValidMove::Priority);
  if (best == moves.end()) return;
  const Cell way{best->MoveDirectionAtColumn, best->MoveDirectionAtRow};
  const int neighbour = MatchGrid.IndexOf(MatchGrid.CellOf(best->TargetTile) + way);
  Slide(grid.GetPositionByIndex(neighbour), grid.GetPositionByIndex(best->TargetTile));
}

void FtueHelper::Hide() {
  _rest = 0s;
  if (!Owner().IsActive()) return;
  _motion = {};
  Owner().SetActive(false);
}

void FtueHelper::Tap(Vector2 place) {
  Owner().SetPosition(place);
  Owner().SetScale(1);
  Owner().SetActive(true);
  _motion = Sequence()
                .Append(Tween::Scale(Owner(), 0.88f, 0.3s).SetLoops(2, Loop::ThereAndBack))
                .Wait(0.4s)
                .SetLoops(Tween::Endless);
}

void FtueHelper::Slide(Vector2 from, Vector2 to) {
  Owner().SetPosition(from);
  Owner().SetScale(1);
  Owner().SetActive(true);
  _motion = Sequence()
                .Append(Tween::Move(Owner(), to, 0.6s).SetEase(Ease::InOutSine))
                .Wait(0.4s)
                .SetLoops(Tween::Endless);
}

}  // namespace Glintara::Views::Game
