/*
 * Wraps an SDL surface that is kept in one format, RGBA with 32 bits, whatever it came in. Rows,
 * scaling and comparison rely on that format, so both constructors establish it or throw.
 */
#include "engine/stage/pixels/bitmap.h"

#include <SDL_image.h>
#include <algorithm>
#include <new>

#include "engine/runtime/console.h"

namespace Engine {

Bitmap::Bitmap(int width, int height)
    : _surface(SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_RGBA32)) {
  if (!_surface) throw std::bad_alloc();
}

// The surface can't be null, as its format is read at once. It belongs to the bitmap from here on,
// even when the conversion fails.
Bitmap::Bitmap(SDL_Surface* surface) : _surface(surface) {
  if (_surface->format->format == SDL_PIXELFORMAT_RGBA32) return;
  // The conversion is done before `reset` frees the surface that it reads from.
  _surface.reset(SDL_ConvertSurfaceFormat(surface, SDL_PIXELFORMAT_RGBA32, 0));
  if (!_surface) throw std::bad_alloc();
}

std::span<Bitmap::Pixel> Bitmap::Row(int y) {
  // Steps in bytes, since SDL may pad the rows beyond four bytes a pixel.
  auto* first = static_cast<std::byte*>(_surface->pixels) + y * _surface->pitch;
  return {reinterpret_cast<Pixel*>(first), static_cast<std::size_t>(Width())};
}

std::span<const Bitmap::Pixel> Bitmap::Row(int y) const {
  return const_cast<Bitmap*>(this)->Row(y);
}

Bitmap Bitmap::Scaled(int width, int height) const {
  Bitmap scaled(width, height);
  SDL_SoftStretchLinear(_surface.get(), nullptr, scaled._surface.get(), nullptr);
  return scaled;
}

std::string Bitmap::ToJpeg() const {
  constexpr int Quality = 75;
  constexpr int HeaderSize = 4096;
  // The memory stream can't grow, so the room is set aside beforehand: 34096 bytes for 100 by 100
  // pixels.
  std::string bytes(static_cast<std::size_t>(HeaderSize + 3 * Width() * Height()), '\0');
  SDL_RWops* const file = SDL_RWFromMem(bytes.data(), static_cast<int>(bytes.size()));
  const bool is_made = IMG_SaveJPG_RW(_surface.get(), file, 0, Quality) == 0;
  // The position after writing is the length of the file, and has to be read before the stream is
  // closed.
  bytes.resize(is_made ? static_cast<std::size_t>(SDL_RWtell(file)) : 0);
  SDL_RWclose(file);
  if (!is_made) Console::Error(std::string("Can't make a JPEG picture: ") + IMG_GetError());
  return bytes;
}

bool Bitmap::SavePng(const std::filesystem::path& file) const {
  if (IMG_SavePNG(_surface.get(), file.c_str()) == 0) return true;
  Console::Error("Can't write the picture " + file.string() + ": " + IMG_GetError());
  return false;
}

bool operator==(const Bitmap& a, const Bitmap& b) {
  if (a.Width() != b.Width() || a.Height() != b.Height()) return false;
  for (int y = 0; y < a.Height(); ++y) {
    // Goes row by row to leave out the padding. See-through pixels of different colours count as
    // different.
    if (!std::ranges::equal(a.Row(y), b.Row(y))) return false;
  }
  return true;
}

}  // namespace Engine
