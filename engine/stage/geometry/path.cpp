/*
 * Walks a curve through points at a nearly even pace. `SetStart` fills in the first point and
 * measures the way to ten places in each piece; `At` looks up a length in that table and turns it
 * back into a piece and a part for `Point`. So `SetStart` has to come before `At`, and again
 * whenever the start changes.
 */
#include "engine/stage/geometry/path.h"

#include <algorithm>

namespace Engine {

namespace {

constexpr std::size_t PlacesInAPiece = 10;

}  // namespace

Path::Path(const std::vector<Vector2>& points) : _lengths(points.size() * PlacesInAPiece + 1) {
  _points.reserve(points.size() + 1);
  // Holds the place of the start until `SetStart` writes it.
  _points.push_back({});
  _points.insert(_points.end(), points.begin(), points.end());
}

void Path::SetStart(Vector2 start) {
  _points.front() = start;
  Vector2 last = start;
  for (std::size_t i = 1; i < _lengths.size(); ++i) {
    // Counting from `i - 1` makes the end of a piece its part 1, not part 0 of the next: 10 is
    // piece 0 at 1, and 11 is piece 1 at 0.1. The last place would otherwise need a piece that
    // doesn't exist.
    const float part = static_cast<float>((i - 1) % PlacesInAPiece + 1) / PlacesInAPiece;
    const Vector2 place = Point((i - 1) / PlacesInAPiece, part);
    _lengths[i] = _lengths[i - 1] + (place - last).Length();
    last = place;
  }
}

Vector2 Path::At(float progress) const {
  if (progress <= 0 || _points.size() == 1) return _points.front();
  if (progress >= 1) return _points.back();
  const float length = progress * _lengths.back();
  // Leaving out the first and the last length keeps both `right` and `right - 1` within the table.
  const auto right = std::upper_bound(_lengths.begin() + 1, _lengths.end() - 1, length);
  const float from = *(right - 1);
  const auto place = static_cast<std::size_t>(right - 1 - _lengths.begin());
  // Equal lengths, as on a path that never moves, would divide by 0.
  const float beyond = *right > from ? (length - from) / (*right - from) : 0;
  return Point(place / PlacesInAPiece,
               (static_cast<float>(place % PlacesInAPiece) + beyond) / PlacesInAPiece);
}

// A Catmull-Rom curve; before the first point and behind the last it would go straight on.
Vector2 Path::Point(std::size_t piece, float part) const {
  const Vector2 from = _points[piece];
  const Vector2 to = _points[piece + 1];
  const Vector2 before = piece > 0 ? _points[piece - 1] : from * 2 - to;
  const Vector2 after = piece + 2 < _points.size() ? _points[piece + 2] : to * 2 - from;
  // The neighbours are two pieces apart, so half their distance is the speed per piece.
  const Vector2 leaving = (to - before) * 0.5f;
  const Vector2 arriving = (after - from) * 0.5f;
  return CurvedLerp(from, leaving, to, arriving, part);
}

}  // namespace Engine
