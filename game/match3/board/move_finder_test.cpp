/*
 * Checks which moves MoveFinder reports for small boards that are drawn as text, top row first.
 * ValidMoves runs a new finder on such a board, and Move describes one expected entry by its
 * target, the direction from there to the swapped neighbour, and its priority. The expected
 * priorities add up: a power-up that takes part brings 20, on top of what the completed shape is
 * worth.
 */
#include "game/match3/board/move_finder.h"

#include <algorithm>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/match3/board/board_drawing.h"

namespace Glintara::Core::Match3 {

// GoogleTest finds this through the type of its argument, so it has to stay outside the unnamed
// namespace below. Without it, a failed match would print the bytes of the move.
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
using testing::SizeIs;

// Leaves the other fields, such as Tiles, open.
auto Move(int target, int column, int row, int priority) {
  return AllOf(Field(&PossibleValidMove::TargetTile, target),
               Field(&PossibleValidMove::MoveDirectionAtColumn, column),
               Field(&PossibleValidMove::MoveDirectionAtRow, row),
               Field(&PossibleValidMove::Priority, priority));
}

// Returns a copy, so the moves outlive the finder, which is gone at the end of the statement.
std::vector<PossibleValidMove> ValidMoves(const Board& board) {
  return MoveFinder(BoardState(board).Grid()).FindValidMoves(board);
}

TEST(MoveFinder, OneColorMakesEverySwapValid) {
  const Board board = DrawBoard({"RRRRRRRR", "RRRRRRRR", "RRRRRRRR", "RRRRRRRR", "RRRRRRRR",
                                 "RRRRRRRR", "RRRRRRRR", "RRRRRRRR"});
  const std::vector<PossibleValidMove> moves = ValidMoves(board);
  // An 8 by 8 board has 112 pairs of neighbours, so 224 targets with a direction: among 1000
  // moves, some swaps are listed more than once. The size also backs the checks below, as Each
  // accepts an empty list.
  EXPECT_THAT(moves, SizeIs(1000));
  EXPECT_THAT(moves,
              Each(Field(&PossibleValidMove::IsEligibleToCreateValidMoveAfterShuffle, true)));
  EXPECT_THAT(moves, Each(Field(&PossibleValidMove::Priority, testing::Le(10))));
}

TEST(MoveFinder, SwapsThatBringAStoneIntoAShape) {
  // The stone moves onto the target, whose own item doesn't matter unless it is a power-up.
  EXPECT_THAT(ValidMoves(DrawBoard({"..R.", "RRG."})), ElementsAre(Move(2, 0, 1, 5)));
  // Tapping the power-up on tile 2 is a move of its own, with direction 0,0 and priority 20.
  // Bringing the stone from tile 6 onto it makes 5 + 20.
  EXPECT_THAT(ValidMoves(DrawBoard({"..R.", "RRo."})),
              ElementsAre(Move(2, 0, 0, 20), Move(2, 0, 1, 25)));
  // The stone on tile 1 moves up to tile 4 and completes the square of 3, 4, 6 and 7.
  EXPECT_THAT(ValidMoves(DrawBoard({"RR.", "RG.", ".R."})), Contains(Move(4, 0, -1, 10)));
  EXPECT_THAT(ValidMoves(DrawBoard({"RR.", "Ro.", ".R."})), Contains(Move(4, 0, -1, 30)));
  // The same shape as at first, but tile 2 is empty, and an empty target makes no move.
  EXPECT_THAT(ValidMoves(DrawBoard({"..R.", "RR.."})), IsEmpty());
  EXPECT_THAT(ValidMoves(DrawBoard({"..R.", "RGY."})), IsEmpty());
}

TEST(MoveFinder, PowerUpsCanBeTappedAndCombined) {
  // The pair on tiles 1 and 2 is expected from both sides, at 20 + 20 each. The power-up on tile 4
  // has empty tiles beside and below it, so it can just be tapped.
  EXPECT_THAT(ValidMoves(DrawBoard({"*...", ".o-."})),
              ElementsAre(Move(1, 0, 0, 20), Move(1, 1, 0, 40), Move(2, 0, 0, 20),
                          Move(2, -1, 0, 40), Move(4, 0, 0, 20)));
}

TEST(MoveFinder, BlockedTilesStayWhereTheyAre) {
  const auto valid_with = [](int tile, EObstacleType obstacle) {
    Board board = DrawBoard({"..R.", "RRG."});
    board.SetObstacle(tile, obstacle);
    return ValidMoves(board);
  };
  // Ice holds the stone that would have to move, and ivy holds the target. A mine on the target
  // holds nothing.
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
