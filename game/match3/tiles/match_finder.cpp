#include "game/match3/tiles/match_finder.h"

#include <algorithm>

namespace Glintara::Core::Match3 {

using enum EMatchPatternType;

namespace {

// Each shape is given by the way from one of its tiles to all of them: columns to the right, rows
// up. If the shape merges into a power-up, that appears on the first tile.
using Steps = std::initializer_list<Cell>;

constexpr Steps Row{{0, 0}, {-1, 0}, {-2, 0}};
constexpr Steps Column{{0, 0}, {0, -1}, {0, -2}};
constexpr Steps Square{{0, 0}, {-1, 0}, {0, -1}, {-1, -1}};

}  // namespace

MatchFinder::MatchFinder(const BoardGrid& grid)
    : _shapes{{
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

          {SquareMatch, {grid, Square}},

          {Horizontal3Match, {grid, Row}},
          {Vertical3Match, {grid, Column}},
      }},
      _smallest_shapes{TilePattern(grid, Row), TilePattern(grid, Column),
                       TilePattern(grid, Square)} {}

const std::vector<MatchResult>& MatchFinder::FindMatches(const BoardState& board) {
  FindShapes(board);
  KeepMostValuable();
  return _results;
}

const std::vector<MatchResult>& MatchFinder::FindShapes(const BoardState& board) {
  _results.clear();
  _found = {};
  for (const EItemType color : Colors) LookFor(board.TilesWith(color));

  // Of equally valuable shapes, those around the lowest tiles come first.
  for (std::size_t first = 0, end = 0; first < _shapes.size(); first = end) {
    const int priority = MatchPatternUtils::GetPriority(_shapes[first].PatternType);
    TileSet places;
    while (end < _shapes.size() &&
           MatchPatternUtils::GetPriority(_shapes[end].PatternType) == priority) {
      places |= _found[end++];
    }
    for (const int tile : places) {
      for (std::size_t shape = first; shape < end; ++shape) {
        if (_found[shape].Contains(tile)) Report(_shapes[shape], tile, board);
      }
    }
  }
  return _results;
}

void MatchFinder::LookFor(TileSet stones) {
  // Every shape contains one of the smallest shapes. Most colors have none of these on the board,
  // and need no further search.
  const bool has_any = std::ranges::any_of(
      _smallest_shapes, [&](const TilePattern& shape) { return !shape.FindIn(stones).IsEmpty(); });
  if (!has_any) return;
  for (std::size_t i = 0; i < _shapes.size(); ++i) _found[i] |= _shapes[i].Pattern.FindIn(stones);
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
    TileSet wanted;  // tiles of equally valuable shapes further down, even of those given up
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
