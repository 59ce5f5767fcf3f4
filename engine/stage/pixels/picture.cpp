#include "engine/stage/pixels/picture.h"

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
constexpr float MostStretched = 0.95f;

}  // namespace

Picture::Picture(Atlas& atlas, std::string name, std::string_view svg)
    : _atlas(atlas), _name(std::move(name)) {
  const auto outcome = _drawing.load_buffer(svg.data(), svg.size());
  auto root = _drawing.child("svg");
  const Vector2 size{root.attribute("width").as_float(), root.attribute("height").as_float()};
  if (!outcome || size.x <= 0 || size.y <= 0 || !root.attribute("viewBox")) {
    Console::Error("The picture " + _name + " can't be shown: " +
                   (outcome ? "it needs a width, a height and a viewBox" : outcome.description()));
    return;
  }
  _size = size;
  std::istringstream slices(root.attribute("data-slices").as_string("0 0 0 0"));
  if (!(slices >> _slices.left >> _slices.top >> _slices.right >> _slices.bottom)) {
    Console::Error("The picture " + _name +
                   " is stretched as a whole: its slices should be four numbers");
    _slices = {};
  }

  // Now its size can be changed to whole pixels: no edge is covered in part, and nothing shines
  // through there.
  root.append_attribute("preserveAspectRatio") = "none";
}

TexturePart Picture::At(float density) {
  if (_size == Vector2() || !(density > 0)) return {};
  Raster* raster = FindNear(density);
  if (!raster) raster = Rasterise(density);
  if (!raster) return {};
  raster->last_shown = Clock::Current().FrameCount();
  return raster->place.Part();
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
  std::erase_if(_rasters, [&](const Raster& old) { return old.last_shown < this_frame - 1; });

  auto root = _drawing.child("svg");
  root.attribute("width") = std::max(std::lround(_size.x * density), 1L);
  root.attribute("height") = std::max(std::lround(_size.y * density), 1L);
  std::ostringstream stream;
  _drawing.save(stream, "", pugi::format_raw);
  const std::string svg = std::move(stream).str();

  SDL_RWops* file = SDL_RWFromConstMem(svg.data(), static_cast<int>(svg.size()));
  SDL_Surface* surface = IMG_LoadSVG_RW(file);
  SDL_RWclose(file);
  if (!surface) {
    Console::Error("The picture " + _name + " can't be shown: " + IMG_GetError());
    _size = {};
    return nullptr;
  }
  return &_rasters.emplace_back(density, this_frame, _atlas.Add(Bitmap(surface)));
}

}  // namespace Engine
