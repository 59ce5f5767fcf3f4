#pragma once

#include <SDL.h>
#include <array>
#include <memory>
#include <utility>
#include <vector>

#include "engine/stage/pixels/bitmap.h"
#include "engine/stage/pixels/free_areas.h"
#include "engine/stage/pixels/painter.h"

namespace Engine {

/// A picture within a frame of its own outermost pixels, so that a neighbour in the atlas never
/// shines through where the renderer mixes pixels. For any thread: with a large one it takes a
/// while.
struct FramedBitmap {
  FramedBitmap(const Bitmap& picture);

  Bitmap pixels;
  /// Below, right, above, left; see `TexturePart`.
  std::array<bool, 4> hard_sides;
};

/// Packs pictures into few textures, so that many of them are drawn at once.
class Atlas {
  struct Page;

 public:
  /// The place of a picture. Its room is free for others when this is destroyed, which has to
  /// happen before the renderer is destroyed.
  class Place {
   public:
    Place(Place&& other) noexcept = default;
    Place& operator=(Place&& other) noexcept {
      std::swap(_page, other._page);
      std::swap(_area, other._area);
      std::swap(_part, other._part);
      return *this;
    }
    ~Place() {
      if (_page) _page->free.GiveBack(_area);
    }

    const TexturePart& Part() const { return _part; }

   private:
    friend class Atlas;
    Place(std::shared_ptr<Page> page, const SDL_Rect& area);

    std::shared_ptr<Page> _page;
    SDL_Rect _area;
    TexturePart _part;
  };

  explicit Atlas(SDL_Renderer& renderer) : _renderer(renderer) {}

  /// Throws std::runtime_error when the renderer has no room left.
  Place Add(const FramedBitmap& picture);

  /// Gives back the memory of textures in which nothing is left.
  void FreeEmptyPages();

 private:
  struct Page {
    Page(SDL_Renderer& renderer, int width, int height);

    struct Destroy {
      void operator()(SDL_Texture* old) const { SDL_DestroyTexture(old); }
    };
    std::unique_ptr<SDL_Texture, Destroy> texture;
    FreeAreas free;
  };

  Place FindPlace(int width, int height);

  SDL_Renderer& _renderer;
  std::vector<std::shared_ptr<Page>> _shared_pages;
};

}  // namespace Engine
