/*
 * Checks that the matches for offline play start with boards on which one can play, and that a
 * developer's settings reach the test match. ExpectPlayable holds the rules for a board, and the
 * first test puts the fixed boards and twenty made from seeds through it.
 */
#include "game/duel/offline_matches.h"

#include <gtest/gtest.h>

#include "game/match3/tiles/match_finder.h"
#include "game/match3/tiles/move_finder.h"

namespace Glintara::Config {
namespace {

using Core::Match3::Board;
using Core::Match3::BoardState;

/// Nothing matches yet, there is something to do, and new stones come from above.
void ExpectPlayable(const Board& board) {
  const BoardState state = board;
  // Without the first 56 of 64 tiles, 56 to 63 remain: the top row, and no other tile may be a
  // spawner.
  EXPECT_EQ(state.Spawners(), state.Grid().AllTiles() - Core::Match3::TileSet::FirstTiles(56));
  EXPECT_TRUE(Core::Match3::MatchFinder(state.Grid()).FindMatches(state).empty());
  EXPECT_TRUE(Core::Match3::MoveFinder(state.Grid()).HasValidMove(state));
}

TEST(OfflineMatches, StartWithPlayableBoards) {
  ExpectPlayable(TutorialMatch().Board);
  ExpectPlayable(SoftTutorialMatch({}).Board);
  for (std::uint32_t seed = 0; seed < 20; ++seed) {
    // A missing match makes value() throw, which fails the test.
    ExpectPlayable(TestMatch({}, seed).value().Board);
  }
}

TEST(OfflineMatches, ADeveloperChoosesBoardAndRound) {
  const OfflineMatch match =
      TestMatch({.Board = std::vector(64, 4), .TotalRound = 3, .CurrentRound = 2}, 1).value();

  EXPECT_EQ(match.Game.TotalTurnCount, 6);
  EXPECT_EQ(match.Game.CurrentTurn, 2);
  EXPECT_EQ(match.Board.GetItemAtIndex(63), Core::Match3::EItemType::Yellow);

  // The braces make a list with the single tile 4, not a list of four tiles.
  EXPECT_FALSE(TestMatch({.Board = {4}}, 1));
}

}  // namespace
}  // namespace Glintara::Config
