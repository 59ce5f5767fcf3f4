/*
 * Keeps an SVG drawing as text and turns it into pixels at the sizes in which it is asked for. The
 * header is read once for size and slices; each request then takes a raster of nearly the right
 * density or makes a new one in the atlas. A size of zero marks a picture that can't be shown, and
 * requests for it give an empty part.
 */
#include "engine/stage/picture.h"

#include <SDL_image.h>
#include <algorithm>
#include <cmath>
#include <pugixml.hpp>
#include <sstream>
#include <utility>

#include "engine/runtime/clock.h"
#include "engine/runtime/console.h"

namespace Engine {

namespace {

// How much a picture may be shrunk or stretched before it is rasterised anew.
constexpr float MostShrunk = 1.1f;
// A raster made for density 2 therefore serves requests from about 1.82 to 2.1.
constexpr float MostStretched = 0.95f;

}  // namespace

Picture::Picture(Atlas& atlas, std::string name, std::string svg)
    : _atlas(atlas), _name(std::move(name)), _svg(std::move(svg)) {
  ReadHeader();
}

void Picture::ReadHeader() {
  pugi::xml_document drawing;
  const auto outcome = drawing.load_buffer(_svg.data(), _svg.size());
  const auto root = drawing.child("svg");
  const Vector2 size{root.attribute("width").as_float(), root.attribute("height").as_float()};
  if (!outcome || size.x <= 0 || size.y <= 0) {
    Console::Error("The picture " + _name + " can't be shown: " +
                   (outcome ? "it has no width or height" : outcome.description()));
    return;
  }
  _size = size;
  // Without the attribute the reads fail at once, and the slices stay as they were.
  std::istringstream slices(root.attribute("data-slices").as_string());
  slices >> _slices.left >> _slices.top >> _slices.right >> _slices.bottom;
}

TexturePart Picture::At(float density) {
  // Written so that a density that is not a number is turned away too.
  if (_size == Vector2() || !(density > 0)) return {};
  Raster* raster = FindNear(density);
  if (!raster) raster = Rasterise(density);
  if (!raster) return {};
  raster->last_shown = Clock::Current().FrameCount();
  return raster->part;
}

Picture::Raster* Picture::FindNear(float density) {
  Raster* nearest = nullptr;
  float least_off = 0;
  for (Raster& raster : _rasters) {
    const float shrunk = raster.density / density;
    if (shrunk < MostStretched || shrunk > MostShrunk) continue;
    const float off = std::abs(shrunk - 1);
    if (nearest && off >= least_off) continue;
    nearest = &raster;
    least_off = off;
  }
  return nearest;
}

Picture::Raster* Picture::Rasterise(float density) {
  const auto this_frame = Clock::Current().FrameCount();
  // In frame 10, rasters last shown in frame 8 or earlier go, while those of frame 9 stay, as this
  // frame may still come to draw them. Their room in the atlas is free again before the new raster
  // looks for some. Erasing moves the others, so a pointer to a raster holds only until the next
  // call.
  std::erase_if(_rasters, [&](const Raster& old) { return old.last_shown < this_frame - 1; });

  const float width = std::max(std::round(_size.x * density), 1.0f);
  const float scale = width / _size.x;
  SDL_RWops* svg = SDL_RWFromConstMem(_svg.data(), static_cast<int>(_svg.size()));
  // A height of 0 lets SDL_image derive it from the width.
  SDL_Surface* surface = IMG_LoadSizedSVG_RW(svg, static_cast<int>(width), 0);
  SDL_RWclose(svg);
  if (!surface) {
    Console::Error("The picture " + _name + " can't be shown: " + IMG_GetError());
    // Later requests stop at the check for a size, so the error is reported once and not in every
    // frame.
    _size = {};
    return nullptr;
  }
  const Bitmap pixels(surface);
  Atlas::Place place = _atlas.Add(pixels);

  // The last row of pixels may be covered in part.
  TexturePart part = place.Part();
  // A picture of 40 by 25 at density 1.1 is 44 pixels wide and 27.5 high. In 28 rows of pixels it
  // covers 0.98 of the height, and the part is cut there.
  const float covered = std::min(_size.y * scale / static_cast<float>(pixels.Height()), 1.0f);
  part.lower_right.y = std::lerp(part.upper_left.y, part.lower_right.y, covered);
  return &_rasters.emplace_back(density, this_frame, std::move(place), part);
}

}  // namespace Engine
