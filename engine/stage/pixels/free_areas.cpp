/*
 * Keeps the free space as a list of rectangles that don't overlap. `Take` cuts the upper left
 * corner out of one of them and returns up to two remainders to the list; `GiveBack` joins an area
 * with its free neighbours before adding it.
 */
#include "engine/stage/pixels/free_areas.h"

#include <algorithm>
#include <limits>

namespace Engine {

namespace {

/// Grows `area` by `other` when the two make up one rectangle.
bool Merge(SDL_Rect& area, const SDL_Rect& other) {
  // The shared side has to match in full, or the union would cover places that aren't free.
  const bool is_column = area.x == other.x && area.w == other.w &&
                         (area.y + area.h == other.y || other.y + other.h == area.y);
  const bool is_row = area.y == other.y && area.h == other.h &&
                      (area.x + area.w == other.x || other.x + other.w == area.x);
  if (is_column || is_row) SDL_UnionRect(&area, &other, &area);
  return is_column || is_row;
}

}  // namespace

std::optional<SDL_Rect> FreeAreas::Take(int width, int height) {
  // Takes the free area that fits most tightly, so that large areas stay whole.
  auto best = _free.end();
  int least_left = std::numeric_limits<int>::max();
  for (auto area = _free.begin(); area != _free.end(); ++area) {
    if (area->w < width || area->h < height) continue;
    const int left = std::min(area->w - width, area->h - height);
    if (left >= least_left) continue;
    least_left = left;
    best = area;
  }
  if (best == _free.end()) return std::nullopt;

  const SDL_Rect area = *best;
  _free.erase(best);
  const int right = area.w - width;
  const int below = area.h - height;
  // The longer remainder stays whole: 60 x 20 out of 100 x 100 leaves 40 beside and 80 below, so
  // `under` gets the full width, 100 x 80, and `beside` is 40 x 20.
  const bool keeps_right_whole = right > below;
  const SDL_Rect beside{area.x + width, area.y, right, keeps_right_whole ? area.h : height};
  const SDL_Rect under{area.x, area.y + height, keeps_right_whole ? width : area.w, below};
  for (const SDL_Rect& rest : {beside, under}) {
    if (!SDL_RectEmpty(&rest)) _free.push_back(rest);
  }
  return SDL_Rect{area.x, area.y, width, height};
}

void FreeAreas::GiveBack(SDL_Rect area) {
  const auto is_merged = [&area](const SDL_Rect& other) { return Merge(area, other); };
  // Searches from the start after each merge, as the grown area may now match one that it didn't
  // before.
  for (auto neighbour = std::ranges::find_if(_free, is_merged); neighbour != _free.end();
       neighbour = std::ranges::find_if(_free, is_merged)) {
    _free.erase(neighbour);
  }
  _free.push_back(area);
}

}  // namespace Engine
