#include "game/match3/tiles/board_shuffler.h"

#include <algorithm>
#include <functional>

namespace Glintara::Core::Match3 {

namespace {

// All of them together take less than a frame, on a phone too. More tries would help less than
// another shuffle does.
constexpr std::uint32_t MaxShuffles = 101;
constexpr int TriesPerShuffle = 10;

SpawnerPreset Only(EItemType item) {
  SpawnerPreset preset;
  preset.WeightOf(item) = 1;
  return preset;
}

/// The moves of lowest priority among those that a shuffle could make valid.
std::vector<PossibleValidMove> FindPlainestMoves(std::vector<PossibleValidMove> moves) {
  std::erase_if(moves, std::not_fn(&PossibleValidMove::IsEligibleToCreateValidMoveAfterShuffle));
  const auto plainest = std::ranges::min_element(moves, {}, &PossibleValidMove::Priority);
  if (plainest == moves.end()) return moves;
  std::erase_if(moves, [priority = plainest->Priority](const PossibleValidMove& move) {
    return move.Priority > priority;
  });
  return moves;
}

}  // namespace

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

bool BoardShuffler::Run(BoardState& board, MoveFinder& move_finder, std::uint32_t seed) const {
  const std::vector<PossibleValidMove> plantable =
      FindPlainestMoves(move_finder.FindCandidates(board));
  for (std::uint32_t shuffle = 0; shuffle < MaxShuffles; ++shuffle) {
    std::vector<TilePreset> presets = KeepWhatIsFixed(board);
    if (!plantable.empty()) Plant(plantable[shuffle % plantable.size()], presets);

    BoardState shuffled = board;
    const std::vector<Tile> tiles =
        CreateBoard(presets, board.Grid().ColumnCount, seed + shuffle + 1, TriesPerShuffle);
    for (const int tile : board.Grid().AllTiles()) shuffled.SetItem(tile, tiles[tile].ItemType);

    // A tile on which any stone would match at once comes out empty. Such a board doesn't count.
    if (shuffled.Empty() == board.Empty() && move_finder.HasValidMove(shuffled)) {
      board = shuffled;
      return true;
    }
  }
  return false;
}

std::vector<TilePreset> BoardShuffler::KeepWhatIsFixed(const BoardState& board) const {
  std::vector<TilePreset> presets(board.Grid().TileCount());
  const TileSet free_stones = board.Stones() - board.Blocked();
  for (const int tile : board.Grid().AllTiles() - board.Empty()) {
    presets[tile].InitialPreset =
        free_stones.Contains(tile) ? _color_weights : Only(board.Item(tile));
  }
  return presets;
}

void BoardShuffler::Plant(const PossibleValidMove& move, std::vector<TilePreset>& presets) const {
  presets[move.TargetTile].InitialPreset = _target_preset;
  for (const int tile : move.Tiles) {
    if (tile >= 0) presets[tile].InitialPreset = _shape_preset;
  }
}

}  // namespace Glintara::Core::Match3
