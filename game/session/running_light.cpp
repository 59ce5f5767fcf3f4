/*
 * Moves two lights, half a lap apart, around the rounded outline of their object, each with a tail
 * that fades out behind it. OnUpdate advances the state that both lights share: _strength for
 * fading and speed, _rounds for the position in laps. Draw reads both and has PlaceAfter turn laps
 * into a point on the outline.
 */
#include "game/session/running_light.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "engine/runtime/clock.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"

namespace Glintara::Views::Game {

using namespace Engine;

const LayoutTag<RunningLight> Tag("RunningLight");

void RunningLight::Bind(Fields& fields) {
  Graphic::Bind(fields);
  fields.Value("radius", _radius);
  _glow = Drawing::GetPicture("fx_glow");
  _spark = Drawing::GetPicture("fx_spark");
}

void RunningLight::OnUpdate() {
  constexpr float RoundsAtFirst = 1.75f;  // a second
  constexpr float RoundsLater = 0.35f;
  const auto passed = static_cast<float>(Clock::Current().DeltaTime().count());
  // Changes by 1 a second, so a full fade takes one second, and a switch halfway turns back from
  // the strength reached so far.
  _strength = std::clamp(_strength + (_is_on ? passed : -passed), 0.0f, 1.0f);
  // The lights slow from 1.75 laps a second to 0.35 as they gain strength, and speed up again as
  // they fade.
  _rounds += passed * Lerp(RoundsAtFirst, RoundsLater, _strength);
  // Only the fraction of a lap matters. Dropping whole laps keeps the float precise however long
  // the lights run.
  _rounds -= std::floor(_rounds);
}

void RunningLight::Draw(const Brush& brush) {
  constexpr int TailLength = 20;
  constexpr float TailSize = 30;
  constexpr float HeadSize = 54;
  // Asks for the pictures even while the lights are off, so that they are ready in time.
  const TexturePart glow = _glow->At(brush.density * TailSize / _glow->Size().x);
  const TexturePart spark = _spark->At(brush.density * HeadSize / _spark->Size().x);
  if (_strength == 0) return;

  const auto draw = [&](const TexturePart& picture, float rounds, float size, float alpha) {
    Color color = brush.color;
    color.alpha *= _strength * alpha;
    const Vector2 corner = PlaceAfter(rounds) - Vector2{size, size} / 2;
    brush.painter.Draw(picture, {corner, {size, size}}, brush.to_screen, color);
  };
  for (const float half : {0.0f, 0.5f}) {
    const float head = _rounds + half;
    for (int link = TailLength; link > 0; --link) {
      // The far end of the tail is drawn first, so nearer links lie on top. Link 20 has nearness 0
      // and is invisible, link 1 has 0.95.
      const float nearness = 1 - static_cast<float>(link) / TailLength;
      draw(glow, head - 0.008f * static_cast<float>(link), TailSize * Lerp(0.4f, 1, nearness),
           nearness);
    }
    draw(spark, head, HeadSize, 1);
  }
}

// Walks along the outline, taking off a straight side and then a quarter bend until the rest of
// the way fits. An area of 300 by 200 with radius 50 has sides of 200 and 100 and bends of 78.5,
// so a lap is 914. A quarter lap, 228.5, ends 28.5 into the first bend.
Vector2 RunningLight::PlaceAfter(float rounds) const {
  const Rect area = Bounds();
  const Vector2 sides = area.size - Vector2{2 * _radius, 2 * _radius};
  const float bend = _radius * std::numbers::pi_v<float> / 2;
  float way = (rounds - std::floor(rounds)) * 2 * (sides.x + sides.y + 2 * bend);

  Vector2 corner = area.position + Vector2{_radius, _radius};
  Vector2 ahead{1, 0};
  Vector2 outward{0, -1};
  while (true) {
    const float side = ahead.x != 0 ? sides.x : sides.y;
    if (way <= side) return corner + outward * _radius + ahead * way;
    way -= side;
    corner += ahead * side;
    if (way <= bend) {
      const float angle = way / _radius;
      return corner + (outward * std::cos(angle) + ahead * std::sin(angle)) * _radius;
    }
    way -= bend;
    // Turns both directions by a quarter: ahead (1, 0) with outward (0, -1) becomes ahead (0, 1)
    // with outward (1, 0).
    outward = std::exchange(ahead, -outward);
  }
}

}  // namespace Glintara::Views::Game
