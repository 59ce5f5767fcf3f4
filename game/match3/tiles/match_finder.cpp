#include "game/match3/tiles/match_finder.h"

#include <algorithm>

namespace Glintara::Core::Match3 {

using enum EMatchPatternType;

// Each shape as the way from one of its tiles to all of them (columns to the right, rows up), the
// most valuable first. Where a shape merges into a power-up, its first tile receives it.
MatchFinder::MatchFinder(const BoardGrid& grid)
    : _shapes{
          {Horizontal6Match, {grid, {{-3, 0}, {-1, 0}, {-2, 0}, {0, 0}, {-4, 0}, {-5, 0}}}},
          {Vertical6Match, {grid, {{0, -3}, {0, -1}, {0, -2}, {0, 0}, {0, -4}, {0, -5}}}},

          {Horizontal5Match, {grid, {{-2, 0}, {-1, 0}, {0, 0}, {-3, 0}, {-4, 0}}}},
          {Vertical5Match, {grid, {{0, -2}, {0, -1}, {0, 0}, {0, -3}, {0, -4}}}},

          {LShapeMatch, {grid, {{0, 0}, {-1, 0}, {-2, 0}, {0, -1}, {0, -2}}}},
          {LShapeMatch, {grid, {{0, 0}, {1, 0}, {2, 0}, {0, -1}, {0, -2}}}},
          {LShapeMatch, {grid, {{0, 0}, {-1, 0}, {-2, 0}, {0, 1}, {0, 2}}}},
          {LShapeMatch, {grid, {{0, 0}, {1, 0}, {2, 0}, {0, 1}, {0, 2}}}},
          {TShapeMatch, {grid, {{0, 0}, {-1, 0}, {1, 0}, {0, -1}, {0, -2}}}},
          {TShapeMatch, {grid, {{0, 0}, {1, 0}, {2, 0}, {0, -1}, {0, 1}}}},
          {TShapeMatch, {grid, {{0, 0}, {1, 0}, {-1, 0}, {0, 1}, {0, 2}}}},
          {TShapeMatch, {grid, {{0, 0}, {-1, 0}, {-2, 0}, {0, 1}, {0, -1}}}},

          {Horizontal4Match, {grid, {{-1, 0}, {0, 0}, {-2, 0}, {-3, 0}}}},
          {Vertical4Match, {grid, {{0, -2}, {0, -1}, {0, 0}, {0, -3}}}},

          {SquareMatch, {grid, {{0, 0}, {-1, 0}, {0, -1}, {-1, -1}}}},

          {Horizontal3Match, {grid, {{0, 0}, {-1, 0}, {-2, 0}}}},
          {Vertical3Match, {grid, {{0, 0}, {0, -1}, {0, -2}}}},
      } {}

const std::vector<MatchResult>& MatchFinder::FindMatches(const BoardState& board) {
  FindShapes(board);
  KeepMostValuable();
  return _results;
}

const std::vector<MatchResult>& MatchFinder::FindShapes(const BoardState& board) {
  _results.clear();
  for (Shape& shape : _shapes) shape.Found = {};
  for (const EItemType color : Colors) LookFor(board.TilesWith(color));

  // The most valuable shapes first; among equals those around the lowest tiles.
  for (auto first = _shapes.begin(), last = first; first != _shapes.end(); first = last) {
    const int priority = MatchPatternUtils::GetPriority(first->PatternType);
    TileSet places;
    for (; last != _shapes.end() && MatchPatternUtils::GetPriority(last->PatternType) == priority;
         ++last) {
      places |= last->Found;
    }
    for (const int tile : places) {
      for (auto shape = first; shape != last; ++shape) {
        if (shape->Found.Contains(tile)) Report(*shape, tile, board);
      }
    }
  }
  return _results;
}

void MatchFinder::LookFor(TileSet stones) {
  // Every shape is or holds one of the three smallest, and most colors have none of them.
  const bool has_any = std::any_of(_shapes.end() - 3, _shapes.end(), [&](const Shape& shape) {
    return !shape.Pattern.FindIn(stones).IsEmpty();
  });
  if (!has_any) return;
  for (Shape& shape : _shapes) shape.Found |= shape.Pattern.FindIn(stones);
}

void MatchFinder::Report(const Shape& shape, int tile, const BoardState& board) {
  MatchResult& match = _results.emplace_back();
  match.MatchItemType = board.Item(tile);
  match.PatternType = shape.PatternType;
  match.Priority = MatchPatternUtils::GetPriority(shape.PatternType);
  match.SpawnedItem = MatchPatternUtils::GetSpawnedItem(shape.PatternType);
  match.Tiles = shape.Pattern.TilesAround(tile);
  if (MatchPatternUtils::CanMerge(shape.PatternType)) match.PivotTile = match.Tiles[0];
}

// A shape gives way to a more valuable one that shares a tile with it, and among equals to those
// that come later in the list.
void MatchFinder::KeepMostValuable() {
  TileSet taken;
  for (auto first = _results.begin(), last = first; first != _results.end(); first = last) {
    last = std::find_if(first, _results.end(), [&](const MatchResult& match) {
      return match.Priority != first->Priority;
    });
    TileSet kept;
    TileSet wanted;  // by the equals further down the list, kept or not
    for (auto match = last; match != first;) {
      const TileSet tiles = (--match)->CoveredTiles();
      if (tiles.Overlaps(taken | wanted)) {
        match->PatternType = None;
      } else {
        kept |= tiles;
      }
      if (!tiles.Overlaps(taken)) wanted |= tiles;
    }
    taken |= kept;
  }
  std::erase_if(_results, [](const MatchResult& match) { return match.PatternType == None; });
}

}  // namespace Glintara::Core::Match3
