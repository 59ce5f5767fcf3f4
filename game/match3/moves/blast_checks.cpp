/*
 * Compares a blast from a command log with the board or with the blast that the rules would give.
 * Each check stops at the first difference and returns its reason as an error; an empty blast
 * passes the two checks against the board.
 */
#include "game/match3/moves/blast_checks.h"

#include <algorithm>

namespace Glintara::Core::Match3 {

using Qorvel::Core::Util::Fail;
using Outcome = Qorvel::Core::Util::Result<std::string>;

Outcome CheckItems(const BoardState& board, Blast blasted) {
  for (const PowerUpBlastData& hit : blasted) {
    if (board.Item(hit.TileIndex) != hit.ItemType) return Fail("Another item lies there");
  }
  return Outcome::Success();
}

Outcome CheckObstacles(const BoardState& board, Blast blasted) {
  for (const PowerUpBlastData& hit : blasted) {
    if (board.Obstacle(hit.TileIndex) != hit.ObstacleType) {
      return Fail("Another obstacle lies there");
    }
  }
  return Outcome::Success();
}

// `chosen` must not exceed the size of `expected`, or the subtraction wraps around. With 5
// expected tiles and 1 chosen, the first 4 are compared in any order and the fifth is free. The
// sizes are compared first, so that `blasted` is long enough to be cut.
Outcome CheckTiles(Blast blasted, const BlastList& expected, std::size_t chosen) {
  const Blast rule(expected.begin(), expected.end());
  const auto tile = &PowerUpBlastData::TileIndex;
  if (blasted.size() != rule.size() ||
      !std::ranges::is_permutation(blasted.first(rule.size() - chosen),
                                   rule.first(rule.size() - chosen), {}, tile, tile)) {
    return Fail("Blast of other tiles");
  }
  return Outcome::Success();
}

// The power-ups stand at the end of `expected`, which must have at least as many entries as
// `turned`. Unlike in CheckTiles, the order counts.
Outcome CheckPowerUps(Blast turned, const BlastList& expected) {
  const Blast rule = Blast(expected.begin(), expected.end()).last(turned.size());
  const auto is_same = [](EItemType one, EItemType other) {
    return one == other || (ItemUtils::IsRocket(one) && ItemUtils::IsRocket(other));
  };
  const auto item = &PowerUpBlastData::ItemType;
  if (!std::ranges::equal(turned, rule, is_same, item, item)) {
    return Fail("A combo brings something else");
  }
  return Outcome::Success();
}

}  // namespace Glintara::Core::Match3
