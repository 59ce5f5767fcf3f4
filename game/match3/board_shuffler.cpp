/*
 * Gives the free stones of a board new colors until a valid move exists. Each attempt takes the
 * candidates that MoveFinder sees on the current board, plants one of them with two fixed colors,
 * and lets CreateBoard draw the rest by weight. Power-ups and blocked stones keep their items.
 */
#include "game/match3/board_shuffler.h"

#include <algorithm>
#include <ranges>
#include <vector>

#include "game/match3/board_creator.h"

namespace Glintara::Core::Match3 {

namespace {

constexpr std::uint32_t MaxShuffles = 101;

SpawnerPreset Only(EItemType item) {
  SpawnerPreset preset;
  preset.WeightOf(item) = 1;
  return preset;
}

}  // namespace

// Picks the first two colors with a positive weight, in the order of the list. With weights for
// Green, Red and Blue, the target gets Green and the shape Red.
BoardShuffler::BoardShuffler(const SpawnerPreset& color_weights) : _color_weights(color_weights) {
  using enum EItemType;
  for (const EItemType color : {Pink, Green, Orange, Red, Blue, Yellow}) {
    if (_color_weights.WeightOf(color) <= 0) continue;
    if (!_target_preset.IsValid()) {
      _target_preset = Only(color);
    } else {
      _shape_preset = Only(color);
      break;
    }
  }
}

// Works on a copy, so `board` is unchanged when all attempts fail. Each attempt starts from the
// result of the one before, with a seed of its own: seed + 1 to seed + 101.
bool BoardShuffler::Run(BoardState& board, MoveFinder& move_finder, std::uint32_t seed) const {
  BoardState shuffled = board;
  for (std::uint32_t shuffle = 1; shuffle <= MaxShuffles; ++shuffle) {
    ShuffleOnce(shuffled, move_finder.FindCandidates(shuffled), seed + shuffle);
    if (move_finder.HasValidMove(shuffled)) {
      board = shuffled;
      return true;
    }
  }
  return false;
}

void BoardShuffler::ShuffleOnce(BoardState& board, std::span<const PossibleValidMove> candidates,
                                std::uint32_t seed) const {
  std::vector<TilePreset> presets(board.Grid().TileCount());
  const TileSet free_stones = board.Stones() - board.Blocked();
  for (const int tile : board.Grid().AllTiles() - board.Empty()) {
    // A preset with a single weight leaves the draw no choice, which keeps the item in place.
    presets[tile].InitialPreset =
        free_stones.Contains(tile) ? _color_weights : Only(board.Item(tile));
  }

  // One move is certain to be there: the plainest one that the obstacles leave room for.
  auto eligible =
      candidates | std::views::filter(&PossibleValidMove::IsEligibleToCreateValidMoveAfterShuffle);
  // Of equal priorities, the first candidate wins. `eligible` can't be const, because a filter
  // view caches its beginning.
  const auto planted = std::ranges::min_element(eligible, {}, &PossibleValidMove::Priority);
  if (planted != eligible.end()) {
    // The target differs in color from the shape, as CreateBoard is asked below to allow no
    // finished line or square.
    presets[planted->TargetTile].InitialPreset = _target_preset;
    for (const int tile : planted->Tiles) {
      if (tile >= 0) presets[tile].InitialPreset = _shape_preset;
    }
  }

  const std::vector<Tile> tiles = CreateBoard(presets, board.Grid().ColumnCount, seed, true);
  // Only items are taken over. The presets were given no obstacles, so the new tiles don't know
  // those on `board`.
  for (const int tile : board.Grid().AllTiles()) board.SetItem(tile, tiles[tile].ItemType);
}

}  // namespace Glintara::Core::Match3
