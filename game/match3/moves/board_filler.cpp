#include "game/match3/moves/board_filler.h"

namespace Glintara::Core::Match3 {

BoardFiller::BoardFiller(BoardState& state, const Board& board, BoardCommandSerializer& log)
    : _state(state),
      _board(board),
      _log(log),
      _tiles_above{TilePattern(state.Grid(), {{-1, 1}}), TilePattern(state.Grid(), {{0, 1}}),
                   TilePattern(state.Grid(), {{1, 1}})} {}

void BoardFiller::Run(std::uint32_t seed) {
  Spawner spawner(seed);
  _out_of_reach = FindTilesOutOfReach();

  do {
    Spawn(spawner);
  } while (ShiftOnce());
}

void BoardFiller::Spawn(Spawner& spawner) {
  for (const int tile : (_state.Spawners() & _state.Empty()) - _state.Blocked()) {
    const EItemType item = spawner.GenerateItemFromPreset(_board.Tiles()[tile].SpawnerPreset);
    if (item == EItemType::None) continue;
    _state.SetItem(tile, item);
    _log.SerializeSpawnCommand(tile, item);
  }
}

// From the bottom up, so that the items of a column fall together, each by one row.
bool BoardFiller::ShiftOnce() {
  bool has_shifted = false;
  TileSet waiting = _state.Unblocked() - _state.Empty();
  while (true) {
    const TileSet gaps =
        (_state.Refillable() & _state.Empty()) - _state.Blocked() - _state.Spawners();
    const TileSet loose = waiting & FindTilesOver(gaps);
    if (loose.IsEmpty()) return has_shifted;

    const int tile = loose.Lowest();
    waiting -= TileSet::FirstTiles(tile + 1);
    const int target = FindWayDown(tile, gaps);
    if (target < 0) continue;
    _log.SerializeShiftCommand(tile, target);
    _state.SwapItems(tile, target);
    has_shifted = true;
  }
}

// The tiles from which an item may be able to fall: straight above a gap, or diagonally above it
// and next to a tile that no spawner reaches.
TileSet BoardFiller::FindTilesOver(TileSet gaps) const {
  const TileSet above = gaps.SeenFrom(-_state.Grid().ColumnCount);
  const TileSet slantwise = above.SeenFrom(-1) | above.SeenFrom(1);
  return above | (slantwise & (_out_of_reach.SeenFrom(-1) | _out_of_reach.SeenFrom(1)));
}

int BoardFiller::FindWayDown(int tile, TileSet gaps) const {
  const BoardGrid& grid = _state.Grid();
  const int below = tile - grid.ColumnCount;
  if (below < 0) return -1;
  if (gaps.Contains(below)) return below;

  // Diagonally only into gaps that nothing can reach from above.
  const int column = tile % grid.ColumnCount;
  if (column > 0 && gaps.Contains(below - 1) && !CanBeRefilled(tile - 1)) return below - 1;
  if (column + 1 < grid.ColumnCount && gaps.Contains(below + 1) && !CanBeRefilled(tile + 1)) {
    return below + 1;
  }
  return -1;
}

bool BoardFiller::CanBeRefilled(int tile) const {
  if (!_out_of_reach.Contains(tile)) return true;
  for (; tile < _state.Grid().TileCount(); tile += _state.Grid().ColumnCount) {
    if (_state.Blocked().Contains(tile)) return false;
    if (_state.Spawners().Contains(tile) || _state.Item(tile) != EItemType::None) return true;
  }
  return false;
}

// A spawner reaches the tiles below it, straight or diagonally, up to the first blocked one.
TileSet BoardFiller::FindTilesOutOfReach() const {
  const TileSet spawners = _state.Spawners() - _state.Blocked();
  TileSet reached;
  for (int row = 1; row < _state.Grid().RowCount; ++row) {
    const TileSet sources = spawners | (reached & _state.Refillable());
    for (const TilePattern& above : _tiles_above) reached |= above.FindIn(sources);
    reached -= _state.Blocked();
  }
  return _state.Grid().AllTiles() - reached - spawners;
}

}  // namespace Glintara::Core::Match3
