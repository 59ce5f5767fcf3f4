/*
 * Holds a picture as an SDL surface that always has the format RGBA32, which lets rows be handed
 * out as pixels. Both constructors see to that, by creating or converting the surface.
 */
#include "engine/stage/bitmap.h"

#include <SDL_image.h>
#include <algorithm>
#include <new>

#include "engine/runtime/console.h"

namespace Engine {

Bitmap::Bitmap(int width, int height)
    : _surface(SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_RGBA32)) {
  if (!_surface) throw std::bad_alloc();
}

// Takes the surface over; it must not be null.
Bitmap::Bitmap(SDL_Surface* surface) : _surface(surface) {
  if (_surface->format->format == SDL_PIXELFORMAT_RGBA32) return;
  // The conversion is finished before reset frees the old surface, from which it reads.
  _surface.reset(SDL_ConvertSurfaceFormat(surface, SDL_PIXELFORMAT_RGBA32, 0));
  if (!_surface) throw std::bad_alloc();
}

std::span<Bitmap::Pixel> Bitmap::Row(int y) {
  // Counted in bytes, as the pitch may include padding after the last pixel.
  auto* first = static_cast<std::byte*>(_surface->pixels) + y * _surface->pitch;
  return {reinterpret_cast<Pixel*>(first), static_cast<std::size_t>(Width())};
}

std::span<const Bitmap::Pixel> Bitmap::Row(int y) const {
  return const_cast<Bitmap*>(this)->Row(y);
}

bool Bitmap::SavePng(const std::filesystem::path& file) const {
  if (IMG_SavePNG(_surface.get(), file.c_str()) == 0) return true;
  Console::Error("Can't write the picture " + file.string() + ": " + IMG_GetError());
  return false;
}

bool operator==(const Bitmap& a, const Bitmap& b) {
  if (a.Width() != b.Width() || a.Height() != b.Height()) return false;
  // Row by row, so that padding isn't compared.
  for (int y = 0; y < a.Height(); ++y) {
    if (!std::ranges::equal(a.Row(y), b.Row(y))) return false;
  }
  return true;
}

}  // namespace Engine
