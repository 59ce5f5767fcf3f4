#pragma once

#include <SDL.h>
#include <cstdint>
#include <filesystem>
#include <memory>
#include <span>
#include <string>

namespace Engine {

/// A picture in memory: rows from the top, each pixel four bytes (red, green, blue, alpha), where a
/// see-through pixel keeps its full colour.
class Bitmap {
 public:
  using Pixel = std::uint32_t;

  /// Nothing but see-through black. Throws std::bad_alloc.
  Bitmap(int width, int height);
  /// Takes over a surface of any format.
  explicit Bitmap(SDL_Surface* surface);

  int Width() const { return _surface->w; }
  int Height() const { return _surface->h; }
  std::span<Pixel> Row(int y);
  std::span<const Pixel> Row(int y) const;

  SDL_Surface& Surface() const { return *_surface; }

  /// The whole picture in another size.
  Bitmap Scaled(int width, int height) const;

  /// What a JPEG file of it holds; empty, with the reason on the console, when that can't be made.
  std::string ToJpeg() const;
  /// False, with the reason on the console, when the file can't be written.
  bool SavePng(const std::filesystem::path& file) const;

  friend bool operator==(const Bitmap& a, const Bitmap& b);

 private:
  struct Free {
    void operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
  };
  std::unique_ptr<SDL_Surface, Free> _surface;
};

}  // namespace Engine
