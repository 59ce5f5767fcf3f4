/*
 * Turns a time into a value by one of two means: a plain function for the named curves, or a
 * `Curve` through given points. A family is written once, as its `In` shape, and the templates
 * `Out` and `InOut` derive the other two from it. Calling an `Ease` prefers its `Curve` to its
 * function. The time is passed on as it is, without a clamp.
 */
#include "engine/stage/geometry/ease.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <iterator>
#include <numbers>

namespace Engine {

namespace {

float Unchanged(float t) {
  return t;
}

// The `In` curve of each family. Its `Out` and `InOut` curves have the same shape, turned round.

float Sine(float t) {
  return 1 - std::cos(t * std::numbers::pi_v<float> / 2);
}

float Quad(float t) {
  return t * t;
}

float Cubic(float t) {
  return t * t * t;
}

float Expo(float t) {
  // At 0 the power would still be 2^-10, about 0.001, so the start is set to 0 by hand.
  return t <= 0 ? 0 : std::exp2(10 * (t - 1));
}

float Circ(float t) {
  // Needs `t` from -1 to 1, as the root of a negative number is not a number.
  return 1 - std::sqrt(1 - t * t);
}

float Back(float t) {
  constexpr float Overshoot = 1.70158f;  // 10 % beyond
  // Below 0 until `t` reaches 1.70158 / 2.70158, about 0.63: at 0.5 it is 0.25 × (1.35079 -
  // 1.70158), about -0.088.
  return t * t * ((Overshoot + 1) * t - Overshoot);
}

float Bounce(float t) {
  // Four hops on a floor, each lower than the next; `fall` runs from the last to the first.
  constexpr float Gravity = 7.5625f;
  constexpr float Hop = 2.75f;
  const float fall = 1 - t;
  // `Gravity` is `Hop` squared, so an arc drops by 1 at a distance of 1 / `Hop` from its middle.
  // `height` makes up for narrower arcs, so that they end on the floor as well: the second reaches
  // 0.5 / `Hop` to each side, and 0.25 + 0.75 is 1 again.
  const auto arc = [fall](float middle, float height) {
    const float way = fall - middle / Hop;
    return 1 - (Gravity * way * way + height);
  };
  if (fall < 1 / Hop) return arc(0, 0);
  if (fall < 2 / Hop) return arc(1.5f, 0.75f);
  if (fall < 2.5f / Hop) return arc(2.25f, 0.9375f);
  return arc(2.625f, 0.984375f);
}

template <float (*In)(float)>
float Out(float t) {
  // Turned by half a circle around the middle: `OutQuad` at 0.25 is 1 - 0.75 × 0.75 = 0.4375.
  return 1 - In(1 - t);
}

template <float (*In)(float)>
float InOut(float t) {
  // The halves meet at 0.5 because each `In` ends at 1. `InOutCubic` at 0.75 is 1 - 0.5³ / 2 =
  // 0.9375.
  return t < 0.5f ? In(2 * t) / 2 : 1 - In(2 - 2 * t) / 2;
}

}  // namespace

// The eases are ready before anything else of the program starts.
constinit const Ease Ease::Linear(Unchanged);
const Ease Ease::InSine(Sine), Ease::OutSine(Out<Sine>), Ease::InOutSine(InOut<Sine>);
const Ease Ease::InQuad(Quad), Ease::OutQuad(Out<Quad>), Ease::InOutQuad(InOut<Quad>);
const Ease Ease::InCubic(Cubic), Ease::OutCubic(Out<Cubic>), Ease::InOutCubic(InOut<Cubic>);
const Ease Ease::InExpo(Expo), Ease::OutExpo(Out<Expo>), Ease::InOutExpo(InOut<Expo>);
const Ease Ease::InCirc(Circ), Ease::OutCirc(Out<Circ>), Ease::InOutCirc(InOut<Circ>);
const Ease Ease::InBack(Back), Ease::OutBack(Out<Back>), Ease::InOutBack(InOut<Back>);
const Ease Ease::InBounce(Bounce), Ease::OutBounce(Out<Bounce>), Ease::InOutBounce(InOut<Bounce>);

class Ease::Curve {
 public:
  explicit Curve(const std::vector<Vector2>& points) {
    for (std::size_t i = 0; i < points.size(); ++i) {
      // The slope at a point is that of the line between its two neighbours; at either end the
      // point stands in for the missing one. Where no time passes between them, as with a single
      // point, the slope is 0 instead of a division by 0.
      const Vector2 way = points[std::min(i + 1, points.size() - 1)] - points[i > 0 ? i - 1 : 0];
      _points.push_back({points[i], way.x > 0 ? way.y / way.x : 0});
    }
  }

  // Needs at least one point, which `Through` sees to. Before the first point and from the last
  // one on, the value stands still.
  float At(float time) const {
    const auto right =
        std::ranges::find_if(_points, [time](const Point& point) { return point.place.x > time; });
    if (right == _points.begin()) return right->place.y;
    const Point& from = *(right - 1);
    if (right == _points.end()) return from.place.y;

    // Above 0 even when points share a time, since `from` is at or before `time` and `right` after
    // it. The slopes are per unit of time, while `CurvedLerp` wants them per piece, hence the
    // factor.
    const float width = right->place.x - from.place.x;
    return CurvedLerp(from.place.y, from.slope * width, right->place.y, right->slope * width,
                      (time - from.place.x) / width);
  }

 private:
  struct Point {
    Vector2 place;
    float slope;
  };
  std::vector<Point> _points;
};

Ease Ease::Through(const std::vector<Vector2>& points) {
  Ease ease = Linear;
  // Without points the copy of `Linear` stays as it is. Copies of the result share one `Curve`,
  // which is never changed.
  if (!points.empty()) ease._curve = std::make_shared<Curve>(points);
  return ease;
}

std::optional<Ease> Ease::Named(std::string_view name) {
  struct Entry {
    std::string_view name;
    const Ease* ease;
  };
  // A new ease needs an entry here to be found by name. The match is exact, including case.
  static constexpr Entry All[] = {{"linear", &Linear},         {"in-sine", &InSine},
                                  {"out-sine", &OutSine},      {"in-out-sine", &InOutSine},
                                  {"in-quad", &InQuad},        {"out-quad", &OutQuad},
                                  {"in-out-quad", &InOutQuad}, {"in-cubic", &InCubic},
                                  {"out-cubic", &OutCubic},    {"in-out-cubic", &InOutCubic},
                                  {"in-expo", &InExpo},        {"out-expo", &OutExpo},
                                  {"in-out-expo", &InOutExpo}, {"in-circ", &InCirc},
                                  {"out-circ", &OutCirc},      {"in-out-circ", &InOutCirc},
                                  {"in-back", &InBack},        {"out-back", &OutBack},
                                  {"in-out-back", &InOutBack}, {"in-bounce", &InBounce},
                                  {"out-bounce", &OutBounce},  {"in-out-bounce", &InOutBounce}};
  const auto entry = std::ranges::find(All, name, &Entry::name);
  if (entry == std::end(All)) return std::nullopt;
  return *entry->ease;
}

float Ease::operator()(float time) const {
  return _curve ? _curve->At(time) : _function(time);
}

}  // namespace Engine
