/*
 * Finds room for framed pictures in shared textures and copies their pixels there. The returned
 * place keeps its page alive and gives the room back when it is destroyed. Large pictures get a
 * texture of their own, which the atlas doesn't list and which goes with its place.
 */
#include "engine/stage/pixels/atlas.h"

#include <algorithm>
#include <stdexcept>
#include <string>

namespace Engine {

namespace {

constexpr int PageSize = 2048;
// Compared with the size including the frame: a side of 1022 pixels still shares a page, one of
// 1023 doesn't.
constexpr int LargestShared = PageSize / 2;

// The clamped row repeats the first and last rows above and below, and the ends of each row are
// doubled, which fills the corners as well.
Bitmap WithFrame(const Bitmap& picture) {
  Bitmap framed(picture.Width() + 2, picture.Height() + 2);
  for (int y = 0; y < framed.Height(); ++y) {
    const auto from = picture.Row(std::clamp(y - 1, 0, picture.Height() - 1));
    const auto to = framed.Row(y);
    std::ranges::copy(from, to.begin() + 1);
    to.front() = from.front();
    to.back() = from.back();
  }
  return framed;
}

/// Below, right, above, left.
std::array<bool, 4> HardSides(const Bitmap& picture) {
  // The highest byte is alpha. One pixel that is at least half opaque makes its whole side hard.
  const auto is_strong = [](Bitmap::Pixel pixel) { return pixel >> 24 > 127; };
  std::array hard{std::ranges::any_of(picture.Row(picture.Height() - 1), is_strong), false,
                  std::ranges::any_of(picture.Row(0), is_strong), false};
  for (int y = 0; y < picture.Height(); ++y) {
    hard[1] |= is_strong(picture.Row(y).back());
    hard[3] |= is_strong(picture.Row(y).front());
  }
  return hard;
}

}  // namespace

FramedBitmap::FramedBitmap(const Bitmap& picture)
    : pixels(WithFrame(picture)), hard_sides(HardSides(picture)) {}

Atlas::Page::Page(SDL_Renderer& renderer, int width, int height)
    : texture(SDL_CreateTexture(&renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, width,
                                height)),
      free(width, height) {
  if (!texture) throw std::runtime_error(std::string("No room for pictures: ") + SDL_GetError());
  SDL_SetTextureBlendMode(texture.get(), SDL_BLENDMODE_BLEND);
}

Atlas::Place::Place(std::shared_ptr<Page> page, const SDL_Rect& area)
    : _page(std::move(page)), _area(area) {
  int width = 0;
  int height = 0;
  // Asked of the texture because a page of its own has another size than a shared one.
  SDL_QueryTexture(_page->texture.get(), nullptr, nullptr, &width, &height);
  const auto fraction = [&](int x, int y) {
    return SDL_FPoint{static_cast<float>(x) / static_cast<float>(width),
                      static_cast<float>(y) / static_cast<float>(height)};
  };
  // Leaves out the frame: an area 42 wide at x = 0 of a shared page gives the fractions 1/2048 to
  // 41/2048.
  _part = {_page->texture.get(), fraction(area.x + 1, area.y + 1),
           fraction(area.x + area.w - 1, area.y + area.h - 1)};
}

Atlas::Place Atlas::Add(const FramedBitmap& picture) {
  const auto& [pixels, hard_sides] = picture;
  Place place = FindPlace(pixels.Width(), pixels.Height());
  SDL_UpdateTexture(place._part.texture, &place._area, pixels.Surface().pixels,
                    pixels.Surface().pitch);
  place._part.hard_sides = hard_sides;
  return place;
}

void Atlas::FreeEmptyPages() {
  // Each place holds a reference to its page, so a count of one means that only this list still
  // knows it.
  std::erase_if(_shared_pages, [](const auto& page) { return page.use_count() == 1; });
}

Atlas::Place Atlas::FindPlace(int width, int height) {
  if (std::max(width, height) > LargestShared) {
    const auto own_page = std::make_shared<Page>(_renderer, width, height);
    return Place(own_page, *own_page->free.Take(width, height));
  }
  for (const auto& page : _shared_pages) {
    if (const auto area = page->free.Take(width, height)) return Place(page, *area);
  }
  _shared_pages.push_back(std::make_shared<Page>(_renderer, PageSize, PageSize));
  // Goes no deeper than one step, as a new page has room for whatever is small enough to share.
  return FindPlace(width, height);
}

}  // namespace Engine
