#pragma once

#include <array>
#include <cstddef>
#include <initializer_list>

#include "game/match3/moves/power_up_blast_data.h"
#include "game/match3/tiles/board_grid.h"
#include "game/match3/tiles/board_state.h"

namespace Glintara::Core::Match3 {

/// The tiles that a blast hits, in order, and the pieces that blast patterns are made of. Whatever
/// would lie off the board is left out; a tile that is added twice is hit twice.
class BlastList {
 public:
  explicit BlastList(const BoardState& board) : _board(board) {}

  void Add(int tile);
  void Add(Cell cell);
  /// Adds the tiles from the highest index down.
  void Add(TileSet tiles);

  void AddAround(Cell center, std::initializer_list<Cell> steps);
  /// The four tiles beside, below and above `center`.
  void AddNeighbors(Cell center);
  /// The eight tiles around `center`.
  void AddBlockAround(Cell center);
  /// The other tiles of the row or column, from `center` outward.
  void AddRestOfRow(Cell center);
  void AddRestOfColumn(Cell center);

  /// Updates the entries to the obstacles that are on the board now.
  void RefreshObstacles();

  /// All tiles of the list but the first `skipped` entries.
  TileSet Tiles(int skipped = 0) const;

  PowerUpBlastData* begin() { return _entries.data(); }
  PowerUpBlastData* end() { return _entries.data() + _size; }
  const PowerUpBlastData* begin() const { return _entries.data(); }
  const PowerUpBlastData* end() const { return _entries.data() + _size; }
  PowerUpBlastData& Last() { return _entries[_size - 1]; }

 private:
  // At most, a blast hits every tile and its target a second time.
  static constexpr std::size_t Capacity = TileSet::MaxTileCount + 1;

  const BoardState& _board;
  std::array<PowerUpBlastData, Capacity> _entries;
  std::size_t _size = 0;
};

}  // namespace Glintara::Core::Match3
