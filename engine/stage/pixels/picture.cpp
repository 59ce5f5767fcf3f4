#include "engine/stage/pixels/picture.h"

#include <SDL_image.h>
#include <algorithm>
#include <cmath>
#include <pugixml.hpp>
#include <sstream>
#include <utility>

#include "engine/runtime/clock.h"
#include "engine/runtime/console.h"
#include "engine/stage/pixels/preparation.h"

namespace Engine {

namespace {

// How much a picture may be shrunk or stretched before it is rasterised anew.
constexpr float MostShrunk = 1.1f;
constexpr float MostStretched = 0.95f;
/// Only soft lights are drawn larger than this: nobody sees their pixels.
constexpr float Densest = 4;

constexpr std::string_view Begin = "<svg";

/// For any thread. Nothing, with the reason on the console, for a drawing that can't be read.
std::optional<FramedBitmap> Rasterise(const std::string& name, const std::string& svg) {
  SDL_RWops* file = SDL_RWFromConstMem(svg.data(), static_cast<int>(svg.size()));
  SDL_Surface* surface = IMG_LoadSVG_RW(file);
  SDL_RWclose(file);
  if (surface) return FramedBitmap(Bitmap(surface));
  Console::Error("The picture " + name + " can't be shown: " + IMG_GetError());
  return std::nullopt;
}

}  // namespace

Picture::Picture(Atlas& atlas, std::string name, std::string_view svg)
    : _atlas(atlas), _name(std::move(name)) {
  pugi::xml_document drawing;
  const auto outcome = drawing.load_buffer(svg.data(), svg.size());
  auto root = drawing.child("svg");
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

  // Without fixed proportions, the drawing can be stretched to whole pixels. Otherwise its edges
  // would cover some pixels only in part, and what lies behind would shine through.
  root.append_attribute("preserveAspectRatio") = "none";
  root.remove_attribute("width");
  root.remove_attribute("height");
  std::ostringstream stream;
  root.print(stream, "", pugi::format_raw);
  _svg = std::move(stream).str().substr(Begin.size());
}

std::string Picture::SvgAt(float density) const {
  const auto pixels = [density](float length) {
    return std::to_string(std::max(std::lround(length * density), 1L));
  };
  return std::string(Begin) + " width=\"" + pixels(_size.x) + "\" height=\"" + pixels(_size.y) +
         '"' + _svg;
}

TexturePart Picture::At(float density) {
  if (_size == Vector2() || !(density > 0)) return {};
  density = std::min(density, Densest);
  if (current<Preparation>) {
    Prepare(density);
    return {};
  }
  Raster& raster = Find(density);
  raster.kept_until = std::max(raster.kept_until, Clock::Current().FrameCount() + 1);
  if (!raster.place) {
    const auto pixels = Rasterise(_name, SvgAt(density));
    if (!pixels) {
      _size = {};
      return {};
    }
    raster.place = _atlas.Add(*pixels);
  }
  return raster.place->Part();
}

void Picture::Prepare(float density) {
  if (FindNear(density)) return;
  Find(density).kept_until += Preparation::KeptFrames;
  Preparation::Add(
      [name = _name, svg = SvgAt(density)] { return Rasterise(name, svg); },
      [picture = shared_from_this(), density](const std::optional<FramedBitmap>& pixels) {
        auto& place = picture->Find(density).place;
        if (pixels && !place) place = picture->_atlas.Add(*pixels);
      });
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

/// The raster to show at this density. A new one has no pixels yet, and takes the place of those
/// that aren't shown any more.
Picture::Raster& Picture::Find(float density) {
  if (Raster* known = FindNear(density)) return *known;
  const auto this_frame = Clock::Current().FrameCount();
  std::erase_if(_rasters, [&](const Raster& old) { return old.kept_until < this_frame; });
  return _rasters.emplace_back(density, this_frame + 1);
}

}  // namespace Engine
