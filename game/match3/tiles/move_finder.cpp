/*
 * Finds moves with set operations on the whole board instead of trying each swap. The constructor
 * prepares the swaps with their shapes; Search() then computes the target tiles of each swap, and
 * List() turns the wanted sets into moves. Both lookups share the buffers _found and _moves, so a
 * list has to be used or copied before the next call. HasValidMove() needs neither buffer and can
 * stop at the first hit.
 */
#include "game/match3/tiles/move_finder.h"

#include <algorithm>

namespace Glintara::Core::Match3 {

namespace {

constexpr Cell Left{-1, 0}, Right{1, 0}, Down{0, -1}, Up{0, 1};

// The priority depends only on the target's item and on the one shape at hand. A swap that
// completes a square on a power-up gets 30, a line of three on a plain stone 5.
int GetSwipePriority(bool has_power_up, bool creates_power_up) {
  if (has_power_up) {
    return creates_power_up ? MoveFinder::PrioritySwipeWithPowerUpAndCreatePowerUp
                            : MoveFinder::PrioritySwipeWithPowerUp;
  }
  return creates_power_up ? MoveFinder::PrioritySwipeAndCreatePowerUp : MoveFinder::PrioritySwipe;
}

}  // namespace

// For each swap, this lists the tiles that complete a line or a square around the target, once the
// stone from that direction has moved there.
MoveFinder::MoveFinder(const BoardGrid& grid)
    : _swaps{{
          {Right, {grid, {{-2, 0}, {-1, 0}, {1, 0}}}},
          {Left, {grid, {{2, 0}, {-1, 0}, {1, 0}}}},
          {Up, {grid, {{0, 1}, {1, 0}, {2, 0}}}},
          {Down, {grid, {{0, -1}, {1, 0}, {2, 0}}}},
          {Up, {grid, {{0, 1}, {-1, 0}, {-2, 0}}}},
          {Down, {grid, {{0, -1}, {-1, 0}, {-2, 0}}}},
          {Up, {grid, {{0, 1}, {1, 0}, {-1, 0}}}},
          {Down, {grid, {{0, -1}, {1, 0}, {-1, 0}}}},

          {Up, {grid, {{0, -2}, {0, -1}, {0, 1}}}},
          {Down, {grid, {{0, 2}, {0, 1}, {0, -1}}}},
          {Right, {grid, {{1, 0}, {0, -1}, {0, -2}}}},
          {Left, {grid, {{-1, 0}, {0, -1}, {0, -2}}}},
          {Right, {grid, {{0, 1}, {0, -1}, {1, 0}}}},
          {Left, {grid, {{0, 1}, {0, -1}, {-1, 0}}}},
          {Right, {grid, {{0, 1}, {0, 2}, {1, 0}}}},
          {Left, {grid, {{0, 1}, {0, 2}, {-1, 0}}}},

          {Up, {grid, {{0, 1}, {0, -1}, {1, 0}, {1, -1}}}},
          {Up, {grid, {{0, 1}, {0, -1}, {-1, 0}, {-1, -1}}}},
          {Down, {grid, {{0, 1}, {0, -1}, {1, 0}, {1, 1}}}},
          {Down, {grid, {{0, 1}, {0, -1}, {-1, 0}, {-1, 1}}}},
          {Left, {grid, {{-1, 0}, {1, 0}, {0, -1}, {1, -1}}}},
          {Right, {grid, {{-1, 0}, {1, 0}, {0, -1}, {-1, -1}}}},
          {Left, {grid, {{-1, 0}, {1, 0}, {0, 1}, {1, 1}}}},
          {Right, {grid, {{-1, 0}, {1, 0}, {0, 1}, {-1, 1}}}},
      }} {}

// An unblocked power-up is enough, as it can be tapped. Otherwise one swap with a target among
// stones of one color decides.
bool MoveFinder::HasValidMove(const BoardState& board) const {
  return board.PowerUps().Overlaps(board.Unblocked()) ||
         std::any_of(_swaps.begin(), _swaps.end(), [&](const Swap& swap) {
           return swap.FindTargets(board).Overlaps(swap.FindOneColor(board));
         });
}

const std::vector<PossibleValidMove>& MoveFinder::FindValidMoves(const BoardState& board) {
  Search(board);
  List(board, &Targets::Valid);
  return _moves;
}

const std::vector<PossibleValidMove>& MoveFinder::FindCandidates(const BoardState& board) {
  Search(board);
  List(board, &Targets::Candidates);
  return _moves;
}

// The tiles that can swap with a stone in the swap's direction: neither of the two is blocked.
TileSet MoveFinder::Swap::FindTargets(const BoardState& board) const {
  // The two sides differ: the partner has to be a stone, as it will complete the shape, while the
  // target may hold any item, even a power-up. An empty target doesn't count.
  const TileSet movable_stones = board.Stones() - board.Blocked();
  const TileSet movable_items = board.Unblocked() - board.Empty();
  // The direction is a mere index distance here, and a step of 1 also leads from the end of a row
  // to the start of the next. Callers intersect the result with places where the swap's shape fits
  // on the board; since the shape includes the partner tile, such targets drop out.
  return movable_items & movable_stones.SeenFrom(board.Grid().IndexOf(Direction));
}

TileSet MoveFinder::Swap::FindOneColor(const BoardState& board) const {
  TileSet found;
  // One search per color keeps mixed shapes out. Power-ups have no color and never count, but
  // blocked stones do: only the partner has to move, and FindTargets() checks that one.
  for (const EItemType color : Colors) found |= Shape.FindIn(board.TilesWith(color));
  return found;
}

void MoveFinder::Search(const BoardState& board) {
  const TileSet stones = board.Stones();
  const TileSet free_stones = stones - board.Blocked();
  // Writes the result of each swap at the swap's own index, which List() relies on to bring the
  // two together.
  std::ranges::transform(_swaps, _found.begin(), [&](const Swap& swap) -> Targets {
    const TileSet targets = swap.FindTargets(board);
    return {.Candidates = targets & swap.Shape.FindIn(stones),
            .Valid = targets & swap.FindOneColor(board),
            .Eligible = targets & swap.Shape.FindIn(free_stones)};
  });
}

void MoveFinder::List(const BoardState& board, TileSet Targets::* wanted) {
  _moves.clear();
  const TileSet power_ups = board.PowerUps() - board.Blocked();
  // Starting from the power-ups makes sure that they are listed even where no swap leads to them.
  TileSet targets = power_ups;
  for (const Targets& found : _found) targets |= found.*wanted;

  for (const int tile : targets) {
    const bool has_power_up = power_ups.Contains(tile);
    if (has_power_up) ListPowerUpMoves(board, tile);
    for (std::size_t i = 0; i < _swaps.size(); ++i) {
      if (!(_found[i].*wanted).Contains(tile)) continue;
      const Swap& swap = _swaps[i];
      // Gives six places, of which four are copied below. No shape here has more than four tiles;
      // one with three leaves -1 in the last place.
      const auto around = swap.Shape.TilesAround(tile);
      PossibleValidMove& move = _moves.emplace_back();
      move.TargetTile = tile;
      move.MoveDirectionAtColumn = swap.Direction.Column;
      move.MoveDirectionAtRow = swap.Direction.Row;
      // The shapes of four tiles are the squares; those of three are lines.
      move.Priority = GetSwipePriority(has_power_up, swap.Shape.Size() == 4);
      std::copy_n(around.begin(), move.Tiles.size(), move.Tiles.begin());
      // Matters for candidates, whose list mixes valid swaps with others. Eligibility is
      // independent of it: a line with an iced stone can be valid and still not eligible.
      move.IsValid = _found[i].Valid.Contains(tile);
      move.IsEligibleToCreateValidMoveAfterShuffle = _found[i].Eligible.Contains(tile);
    }
  }
}

void MoveFinder::ListPowerUpMoves(const BoardState& board, int tile) {
  // A tap has no direction and no other tiles, so those fields keep their defaults.
  _moves.push_back({.TargetTile = tile, .Priority = PriorityTapPowerUp, .IsValid = true});
  const TileSet power_ups = board.PowerUps() - board.Blocked();
  const Cell cell = board.Grid().CellOf(tile);
  for (const Cell direction : {Left, Right, Down, Up}) {
    const Cell neighbor = cell + direction;
    // The cell has to be checked before its index is used: on a grid 4 wide, the cell to the right
    // of tile 3 would have index 4, the first tile of the next row.
    if (!board.Grid().Contains(neighbor) || !power_ups.Contains(board.Grid().IndexOf(neighbor))) {
      continue;
    }
    _moves.push_back({.TargetTile = tile,
                      .MoveDirectionAtColumn = direction.Column,
                      .MoveDirectionAtRow = direction.Row,
                      .Priority = PriorityCombo,
                      .IsValid = true});
  }
}

}  // namespace Glintara::Core::Match3
