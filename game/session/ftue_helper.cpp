#include "game/session/ftue_helper.h"

#include <algorithm>

#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace Core::Match3;
using namespace std::chrono_literals;

const LayoutTag<FtueHelper> Tag("FtueHelper");

namespace {

/// The advice for moving a stone that lies in this direction from its target.
const char* AdviceToCome(Cell from) {
  if (from.Row != 0) return from.Row > 0 ? "Game/hint_down" : "Game/hint_up";
  return from.Column > 0 ? "Game/hint_left" : "Game/hint_right";
}

}  // namespace

/// Whether the player has done nothing for this long, and doesn't see the hand yet. It would only
/// flash between the moves of a quick player.
bool FtueHelper::HasRested(Seconds time) {
  if (Owner().IsActive()) return false;
  _rest += Clock::Current().DeltaTime();
  return _rest >= time;
}

void FtueHelper::PointAt(const Object& button) {
  if (!HasRested(0.5s)) return;
  Owner().SetActive(true);
  _hand->Tap(button.Position());
}

void FtueHelper::WaitForMove(const Board& board, const GridBuilder& grid) {
  if (!HasRested(5s)) return;
  _rest = 0s;

  const BoardState state(board);
  const TileSet power_ups = state.PowerUps();
  if (!power_ups.IsEmpty()) {
    const int tile = power_ups.Lowest();
    Owner().SetActive(true);
    _advice->Show("Game/hint_tap", TileSet::Of(tile), board, grid);
    return _hand->Tap(grid.GetPositionByIndex(tile));
  }
  const auto& moves = _move_finder.FindValidMoves(state);
  const auto best = std::ranges::max_element(moves, {}, &PossibleValidMove::Priority);
  if (best == moves.end()) return;
  TileSet tiles = TileSet::Of(best->TargetTile);
  for (const int tile : best->Tiles) {
    if (tile >= 0) tiles.Add(tile);
  }
  Owner().SetActive(true);
  _advice->Show(AdviceToCome({best->MoveDirectionAtColumn, best->MoveDirectionAtRow}), tiles, board,
                grid);
  _hand->Slide(grid.GetPositionByIndex(best->EndTile()), grid.GetPositionByIndex(best->TargetTile));
}

void FtueHelper::Hide() {
  _rest = 0s;
  if (!Owner().IsActive()) return;
  _advice->Hide();
  Owner().SetActive(false);
}

}  // namespace Glintara::Views::Game
