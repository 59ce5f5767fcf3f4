#include "game/match3/moves/booster_trigger.h"

#include <cstdlib>
#include <iterator>
#include <vector>

#include "game/match3/moves/blast_targets.h"
#include "game/match3/moves/booster_type.h"

namespace Glintara::Core::Match3 {

BlastList BoosterTrigger::GetBlastedTiles(EBoosterType booster, int tile, const BoardState& board) {
  BlastList blasted(board);
  const BoardGrid& grid = board.Grid();
  const Cell target = grid.CellOf(tile);

  switch (booster) {
    case EBoosterType::Hammer:
      blasted.Add(tile);
      blasted.AddNeighbors(target);
      break;

    case EBoosterType::Lightning:
      for (int row = 0; row < grid.RowCount; ++row) blasted.Add(Cell{target.Column, row});
      break;

    case EBoosterType::LineBomb:
      // From the middle of the row outward, wherever the player aimed.
      for (int left = grid.ColumnCount / 2 - 1, right = left + 1; right < grid.ColumnCount;
           --left, ++right) {
        blasted.Add(Cell{left, target.Row});
        blasted.Add(Cell{right, target.Row});
      }
      break;

    case EBoosterType::Meteor:
      AddMeteors(blasted, grid);
      break;

    case EBoosterType::SlingShot:
      blasted.Add(tile);
      blasted.Add(GetMostFrequentStones(board, TileSet::Of(tile)));
      break;

    case EBoosterType::Triceratops:
      for (int column = 0; column < grid.ColumnCount; ++column) {
        blasted.Add(Cell{column, 0});
        blasted.Add(Cell{column, 1});
      }
      break;

    case EBoosterType::Ice:
      blasted.Add(tile);
      blasted.AddBlockAround(target);
      break;

    case EBoosterType::Ivy:
      blasted.Add(board.TilesWith(board.Item(tile)));
      break;

    case EBoosterType::Mine:
      // The booster hits three tiles side by side, even when it is aimed at the edge.
      blasted.Add(tile);
      if (target.Column == 0) {
        blasted.AddAround(target, {{1, 0}, {2, 0}});
      } else if (target.Column == grid.ColumnCount - 1) {
        blasted.AddAround(target, {{-1, 0}, {-2, 0}});
      } else {
        blasted.AddAround(target, {{-1, 0}, {1, 0}});
      }
      break;

    default:
      break;
  }
  return blasted;
}

bool BoosterTrigger::KnocksOutFirstTile(EBoosterType booster) {
  return booster == EBoosterType::SlingShot;
}

bool BoosterTrigger::IsRandom(EBoosterType booster) {
  return booster == EBoosterType::Meteor;
}

// Three meteors come down away from the edges, in any order. Those of rows 4 and 6 leave at least
// one column between them, so that they don't run into each other; a board too narrow for that gets
// two.
void BoosterTrigger::AddMeteors(BlastList& blasted, const BoardGrid& grid) {
  const int end_column = grid.ColumnCount - 1;
  std::vector<Cell> meteors{{_random.Range(1, end_column), 1}, {_random.Range(1, end_column), 4}};

  std::vector<int> free_columns;
  for (int column = 1; column < end_column; ++column) {
    if (std::abs(column - meteors.back().Column) > 1) free_columns.push_back(column);
  }
  if (!free_columns.empty()) {
    meteors.push_back({free_columns[_random.Range(0, std::ssize(free_columns))], 6});
  }

  while (!meteors.empty()) {
    const auto meteor = meteors.begin() + _random.Range(0, std::ssize(meteors));
    blasted.Add(*meteor);
    blasted.AddNeighbors(*meteor);
    meteors.erase(meteor);
  }
}

}  // namespace Glintara::Core::Match3
