/*
 * Keeps a list of struck bolts, ages them on each update and drops those whose life is over.
 * `Draw` paints the rest as strips that grow from their start, flicker and fade at the end.
 */
#include "game/board/view/lightnings.h"

#include <algorithm>
#include <array>

#include "engine/stage/graphics/drawing.h"
#include "engine/stage/graphics/sprite.h"
#include "engine/stage/objects/layout_tag.h"

namespace Glintara::Views::Game {

using namespace Engine;

const LayoutTag<Lightnings> Tag("Lightnings");

void Lightnings::OnUpdate() {
  for (Flying& flying : _flying) flying.age += Clock::Current().DeltaTime();
  std::erase_if(_flying, [](const Flying& flying) { return flying.age >= flying.bolt.life; });
}

/// The pictures take turns, and neighbours begin with different ones.
void Lightnings::Draw(const Brush& brush) {
  constexpr Seconds Flicker{0.05};
  constexpr Seconds Fade{0.1};
  const std::array pictures{Drawing::GetPicture("fx_bolt_1"), Drawing::GetPicture("fx_bolt_2")};
  std::size_t number = 0;
  for (const auto& [bolt, age] : _flying) {
    // At an age of 0.12 s the division gives 2.4, cut to 2: the first bolt shows picture 0 and the
    // second, one turn ahead, picture 1.
    const auto turn = static_cast<std::size_t>(age / Flicker) + number++;
    const auto& picture = pictures[turn % pictures.size()];
    const Vector2 way = bolt.to - bolt.from;
    const float length = way.Length();
    // Without a length there is no direction, and the next line would divide by zero.
    if (length == 0) continue;
    const Vector2 ahead = way / length;
    const float part = bolt.pace(std::min(static_cast<float>(age / bolt.growth), 1.0f));
    const float height = bolt.thickness * Sprite::PictureUnit;
    Color color = brush.color;
    // Opaque until the last 0.1 s: at an age of 0.65 s in a life of 0.7 s, half of the alpha is
    // left.
    color.alpha *= std::min(static_cast<float>((bolt.life - age) / Fade), 1.0f);
    const TexturePart pixels = picture->At(brush.density * Sprite::PictureUnit);
    // The picture is cut to the same part as the rectangle, so a growing bolt uncovers it instead
    // of stretching it.
    brush.painter.Draw(pixels.Cut({0, 0}, {part, 1}), {{0, -height / 2}, {length * part, height}},
                       brush.to_screen * Affine{ahead, {-ahead.y, ahead.x}, bolt.from}, color);
  }
}

}  // namespace Glintara::Views::Game
