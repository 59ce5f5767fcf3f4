/*
 * Checks MoveFinder against drawn boards with known moves and against a slow search that plays out
 * every swap on random boards. TrySwaps() is that second opinion: it uses MatchFinder on a swapped
 * copy of the board, so the two ways share no table of shapes. The other tests cover priorities,
 * power-ups, obstacles and the candidates for a shuffle.
 */
#include "game/match3/tiles/move_finder.h"

#include <algorithm>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <set>

#include "engine/runtime/random.h"
#include "game/match3/tiles/board_drawing.h"
#include "game/match3/tiles/match_finder.h"

namespace Glintara::Core::Match3 {

// GoogleTest finds this through the namespace of its argument, so it can't move into the unnamed
// namespace below.
void PrintTo(const PossibleValidMove& move, std::ostream* out) {
  *out << move.TargetTile << " towards " << move.MoveDirectionAtColumn << ','
       << move.MoveDirectionAtRow << ", priority " << move.Priority;
}

namespace {

using testing::AllOf;
using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::Field;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

// Compares target, direction and priority only; the tiles and the two flags stay unchecked.
auto Move(int target, int column, int row, int priority) {
  return AllOf(Field(&PossibleValidMove::TargetTile, target),
               Field(&PossibleValidMove::MoveDirectionAtColumn, column),
               Field(&PossibleValidMove::MoveDirectionAtRow, row),
               Field(&PossibleValidMove::Priority, priority));
}

// Returns a copy, since the list belongs to a finder that is gone after this statement.
std::vector<PossibleValidMove> ValidMoves(const Board& board) {
  return MoveFinder(board.Grid()).FindValidMoves(board);
}

TEST(MoveFinder, OneColorMakesEverySwapValid) {
  const Board board = DrawBoard({"RRRRRRRR", "RRRRRRRR", "RRRRRRRR", "RRRRRRRR", "RRRRRRRR",
                                 "RRRRRRRR", "RRRRRRRR", "RRRRRRRR"});
  const std::vector<PossibleValidMove> moves = ValidMoves(board);
  // Four shapes are four tiles long and fit around 5 * 8 = 40 targets each. The other twenty fill
  // a box of 2 by 3 tiles and fit around 7 * 6 = 42. That makes 160 + 840 = 1000.
  EXPECT_THAT(moves, SizeIs(1000));
  EXPECT_THAT(moves,
              Each(Field(&PossibleValidMove::IsEligibleToCreateValidMoveAfterShuffle, true)));
  // Without power-ups on the board, only the priorities 5 and 10 are possible.
  EXPECT_THAT(moves, Each(Field(&PossibleValidMove::Priority, testing::Le(10))));
}

/// Where a stone can go so that it lies in a new line or square, found by trying.
std::set<std::vector<int>> TrySwaps(const BoardState& board) {
  std::set<std::vector<int>> swaps;
  const BoardGrid& grid = board.Grid();
  MatchFinder match_finder(grid);
  for (const int target : grid.AllTiles()) {
    for (const Cell direction : {Cell{-1, 0}, Cell{1, 0}, Cell{0, -1}, Cell{0, 1}}) {
      const Cell cell = grid.CellOf(target) + direction;
      if (!grid.Contains(cell)) continue;
      const int partner = grid.IndexOf(cell);
      if (!board.CanMove(target) || !board.CanMove(partner)) continue;

      // Each try starts from a fresh copy, so no swap has to be undone.
      BoardState swapped = board;
      swapped.SwapItems(target, partner);
      // FindShapes() rather than FindMatches(), which leaves out shapes that share a tile with a
      // better one.
      const std::vector<MatchResult>& shapes = match_finder.FindShapes(swapped);
      if (std::ranges::any_of(shapes, [&](const MatchResult& shape) {
            // A shape that holds both tiles is not new: the two have the same color, so it was
            // there before the swap.
            return shape.ContainsTileIndex(target) && !shape.ContainsTileIndex(partner);
          })) {
        swaps.insert({target, direction.Column, direction.Row});
      }
    }
  }
  return swaps;
}

TEST(MoveFinder, FindsTheSwapsThatMatch) {
  Engine::Random random(1);
  Board board = DrawBoard({".....", ".....", ".....", ".....", "....."});
  // One finder serves all rounds, so anything left over from an earlier search would show up as a
  // difference.
  MoveFinder finder(board.Grid());
  for (int round = 0; round < 300; ++round) {
    for (int tile = 0; tile < board.TotalTileCount(); ++tile) {
      // The numbers stay below those of the power-ups. A power-up would add taps to the finder's
      // list, which TrySwaps() doesn't try. Number 0 leaves a tile empty.
      board.SetItemAtIndex(tile, static_cast<EItemType>(random.Range(0, 5)));
      const bool is_blocked = random.Range(0, 10) == 0;
      // Setting None matters too, as it removes the ice of the round before.
      board.SetObstacle(tile, is_blocked ? EObstacleType::Ice : EObstacleType::None);
    }
    std::set<std::vector<int>> swaps;
    for (const PossibleValidMove& move : finder.FindValidMoves(board)) {
      // The set merges the entries of a swap that completes several shapes.
      swaps.insert({move.TargetTile, move.MoveDirectionAtColumn, move.MoveDirectionAtRow});
    }
    ASSERT_EQ(swaps, TrySwaps(board)) << board.ToString();
  }
}

TEST(MoveFinder, CandidatesLackNothingButTheRightColors) {
  const Board board = DrawBoard({"GBYG", "YGBY", "BYGB", "GBYG"});
  MoveFinder finder(board.Grid());
  ASSERT_THAT(finder.FindValidMoves(board), IsEmpty());

  // Has to be a copy: the calls in the loop below fill the finder's list anew.
  const std::vector<PossibleValidMove> candidates = finder.FindCandidates(board);
  EXPECT_THAT(candidates, Not(IsEmpty()));
  for (const PossibleValidMove& candidate : candidates) {
    Board colored = board;
    for (const int tile : candidate.Tiles) colored.SetItemAtIndex(tile, EItemType::Red);
    // The priority stays the same after coloring, as it comes from the shape and the target's
    // power-up, not from colors.
    EXPECT_THAT(finder.FindValidMoves(colored),
                Contains(Move(candidate.TargetTile, candidate.MoveDirectionAtColumn,
                              candidate.MoveDirectionAtRow, candidate.Priority)));
    EXPECT_TRUE(finder.HasValidMove(colored)) << colored.ToString();
  }
}

TEST(MoveFinder, APowerUpMakesASwapMoreAttractive) {
  // The stone moves onto the target, whose own item doesn't matter unless it is a power-up.
  EXPECT_THAT(ValidMoves(DrawBoard({"..R.", "RRG."})), ElementsAre(Move(2, 0, 1, 5)));
  EXPECT_THAT(ValidMoves(DrawBoard({"..R.", "RRo."})),
              ElementsAre(Move(2, 0, 0, 20), Move(2, 0, 1, 25)));
  // The stone on tile 1 moves up to tile 4 and completes a square with 3, 6 and 7. Other moves
  // exist, such as the stone from tile 3 completing the column 1, 4, 7, hence Contains.
  EXPECT_THAT(ValidMoves(DrawBoard({"RR.", "RG.", ".R."})), Contains(Move(4, 0, -1, 10)));
  EXPECT_THAT(ValidMoves(DrawBoard({"RR.", "Ro.", ".R."})), Contains(Move(4, 0, -1, 30)));
}

TEST(MoveFinder, PowerUpsCanBeTappedAndCombined) {
  // The power-ups on tiles 1 and 2 are neighbors, so their swap is listed from both sides. The one
  // on tile 4 touches neither and can only be tapped.
  const std::vector<PossibleValidMove> moves = ValidMoves(DrawBoard({"*...", ".o-."}));
  EXPECT_THAT(moves, ElementsAre(Move(1, 0, 0, 20), Move(1, 1, 0, 40), Move(2, 0, 0, 20),
                                 Move(2, -1, 0, 40), Move(4, 0, 0, 20)));
  EXPECT_THAT(moves, Each(Field(&PossibleValidMove::IsValid, true)));
}

TEST(MoveFinder, BlockedTilesStayWhereTheyAre) {
  const auto valid_with = [](int tile, EObstacleType obstacle) {
    Board board = DrawBoard({"..R.", "RRG."});
    board.SetObstacle(tile, obstacle);
    return ValidMoves(board);
  };
  // The stone on tile 6 would have to move down to tile 2. Ice on the one or ivy on the other
  // prevents it, while a mine doesn't block its tile.
  EXPECT_THAT(valid_with(6, EObstacleType::Ice), IsEmpty());
  EXPECT_THAT(valid_with(2, EObstacleType::Ivy), IsEmpty());
  EXPECT_THAT(valid_with(2, EObstacleType::Mine), SizeIs(1));
  // A blocked stone that doesn't have to move still counts, but no shuffle could change its color.
  EXPECT_THAT(
      valid_with(0, EObstacleType::Ice),
      ElementsAre(Field(&PossibleValidMove::IsEligibleToCreateValidMoveAfterShuffle, false)));
}

}  // namespace
}  // namespace Glintara::Core::Match3
