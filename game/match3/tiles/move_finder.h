#pragma once

#include <array>
#include <vector>

#include "game/match3/tiles/board_state.h"
#include "game/match3/tiles/tile_pattern.h"

namespace Glintara::Core::Match3 {

/// A move that a player could try: a tap on a power-up, or a swap of the target tile with the one
/// that the direction leads to.
struct PossibleValidMove {
  int TargetTile = -1;
  int MoveDirectionAtColumn = 0;  // 1 is to the right
  int MoveDirectionAtRow = 0;     // 1 is up
  int Priority = 0;               // the higher, the more attractive
  /// The other tiles of the line or square that the swap would complete, the swapped one among
  /// them. -1 where there is none.
  std::array<int, 4> Tiles{-1, -1, -1, -1};
  bool IsValid = false;
  /// Whether a shuffle could make it valid: no obstacle blocks the stones on `Tiles`.
  bool IsEligibleToCreateValidMoveAfterShuffle = false;

  /// The tile that the target swaps with, on the board of a match; the target itself for a tap.
  int EndTile() const {
    return TargetTile + MatchGrid.IndexOf({MoveDirectionAtColumn, MoveDirectionAtRow});
  }
};

/// Looks for moves that do something: taps on power-ups, swaps of two power-ups, and swaps that
/// bring a stone into a line of three or a square. It doesn't play them out.
class MoveFinder {
 public:
  static constexpr int PriorityTapPowerUp = 20;
  static constexpr int PriorityCombo = 40;
  static constexpr int PrioritySwipe = 5;
  static constexpr int PrioritySwipeWithPowerUp = 25;
  static constexpr int PrioritySwipeAndCreatePowerUp = 10;
  static constexpr int PrioritySwipeWithPowerUpAndCreatePowerUp = 30;

  explicit MoveFinder(const BoardGrid& grid);

  bool HasValidMove(const BoardState& board) const;

  /// From the lowest target tile up. The same swap appears once for each shape that it completes,
  /// and from both of its tiles. The next call fills the list anew.
  const std::vector<PossibleValidMove>& FindValidMoves(const BoardState& board);

  /// Also the swaps that would be valid if only the stones had the right colors.
  const std::vector<PossibleValidMove>& FindCandidates(const BoardState& board);

 private:
  static constexpr int SwapCount = 24;

  /// One way in which a swap can complete a line or a square around its target tile.
  struct Swap {
    Cell Direction;
    TilePattern Shape;  // the tiles whose stones have to match, the swapped one among them

    TileSet FindTargets(const BoardState& board) const;
    TileSet FindOneColor(const BoardState& board) const;
  };

  /// The target tiles of a swap, by what its shape holds there.
  struct Targets {
    TileSet Candidates;  // a stone on each tile
    TileSet Valid;       // stones of one color
    TileSet Eligible;    // a stone on each tile, none of them blocked
  };

  void Search(const BoardState& board);
  void List(const BoardState& board, TileSet Targets::* wanted);
  void ListPowerUpMoves(const BoardState& board, int tile);

  const std::array<Swap, SwapCount> _swaps;

  // Results of the current search: the targets of each swap, and the list of moves.
  std::array<Targets, SwapCount> _found;
  std::vector<PossibleValidMove> _moves;
};

}  // namespace Glintara::Core::Match3
