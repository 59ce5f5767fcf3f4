/*
 * Turns the tree of objects into a flat list of graphics and paints that list. In the draw phase,
 * Gather walks the tree and hands each child a copy of what its parents decide, Add appends the
 * graphics with their transforms, and SortFrom brings them into painting order. The list outlives
 * the frame, so TouchedAt can search it from the top down until the next frame replaces it.
 * Prepare draws a hidden object out of sight, so that what it needs can be finished beforehand.
 */
#include "engine/stage/graphics/drawing.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "engine/runtime/console.h"
#include "engine/runtime/waits.h"
#include "engine/stage/graphics/camera.h"
#include "engine/stage/graphics/canvas.h"
#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/graphics/clip.h"
#include "engine/stage/graphics/sorting_group.h"
#include "engine/stage/objects/stage.h"
#include "engine/stage/pixels/preparation.h"

namespace Engine {

namespace {

Bitmap WhitePixel() {
  Bitmap pixel(1, 1);
  pixel.Row(0)[0] = 0xffffffff;
  return pixel;
}

/// The whole pixels that a rectangle lies in, upright even if it is turned.
SDL_Rect PixelsOf(const Rect& area, const Affine& to_screen) {
  const auto [x_axis, y_axis, origin] = to_screen;
  // The extent of a turned rectangle is the sum of what both sides reach along an axis: a square
  // of 100 turned by 45 degrees gets about 141 each way.
  const Vector2 reach{std::abs(x_axis.x) * area.size.x + std::abs(y_axis.x) * area.size.y,
                      std::abs(x_axis.y) * area.size.x + std::abs(y_axis.y) * area.size.y};
  const Vector2 corner = to_screen * area.Center() - reach / 2;
  const auto left = static_cast<int>(std::lround(corner.x));
  const auto top = static_cast<int>(std::lround(corner.y));
  // Rounds both edges and subtracts, so that rectangles with a common edge neither overlap nor
  // leave a gap. Edges at 0.4 and 1.6 become 0 and 2, a width of 2, where the rounded length of
  // 1.2 would give 1.
  return {left, top, static_cast<int>(std::lround(corner.x + reach.x)) - left,
          static_cast<int>(std::lround(corner.y + reach.y)) - top};
}

}  // namespace

Drawing::Drawing(FrameLoop& loop, Screen& screen)
    : _screen(screen),
      _atlas(screen.Renderer()),
      _pictures(_atlas),
      _fonts(_atlas),
      _white(_atlas.Add(WhitePixel())),
      _painter(screen.Renderer()),
      _draw(loop.On(FramePhase::Draw, [this] { Draw(); })),
      // Presents the picture so late that routines at the end of the frame can still read it.
      _present(loop.On(FramePhase::Destruction, [this] {
        if (_is_watched) _screen.Present();
      })) {}

Task<> Drawing::Prepare(Ref<Object> made) {
  Drawing* drawing = current<Drawing>;
  if (!drawing || !drawing->_is_preparing) co_return;
  co_await NextFrame();  // making it has taken this one's time
  if (!made) co_return;
  Preparation preparation;
  {
    // Has to end before the wait below: other code runs while this routine is suspended and must
    // not add to this preparation.
    const MakeCurrent<Preparation> noting(preparation);
    Stage::Current().LayOutHidden(*made);
    drawing->_painter.SetClip({-1, -1, 1, 1});  // pictures that are ready must not be seen yet
    const bool is_on_canvas = made->GetInParents<Canvas>() != nullptr;
    drawing->Try(*made, is_on_canvas ? Canvas::Density()
                                     : Camera::MainView().Density(drawing->_screen.Size()));
    drawing->_painter.Flush();
  }
  co_await Preparation::Finish(std::move(preparation));
}

/// Draws everything in the object, shown or not.
void Drawing::Try(const Object& object, float density) {
  if (object.Get<Canvas>()) density = Canvas::Density();
  const Affine to_screen{{density, 0}, {0, density}, {}};
  for (const auto& component : object.Components()) {
    auto* graphic = dynamic_cast<Graphic*>(component.get());
    if (graphic) RunGuarded([&] { graphic->Draw({_painter, to_screen, density, {}}); });
  }
  for (const Object* child : object.Children()) Try(*child, density);
}

Vector2 Drawing::Outside(const Object& object, Vector2 edge) {
  const View view = Camera::MainView();
  const Vector2 screen = Screen::Current().Size();
  const auto* graphic = object.Get<Graphic>();
  const SDL_Rect seen = PixelsOf(graphic ? graphic->Bounds() : object.Area(),
                                 view.ToPixels(screen) * object.ToWorld());
  const Vector2 size{static_cast<float>(seen.w), static_cast<float>(seen.h)};
  const Vector2 corner{static_cast<float>(seen.x), screen.y - static_cast<float>(seen.y) - size.y};
  // At 1 the corner goes to the screen's far edge, at -1 to its own size before the near one; what
  // 0 gives is cancelled below. With a screen of 270 and a size of 50 that is 270 or -50.
  const Vector2 way = (screen - size + edge * (screen + size)) / 2 - corner;
  return object.Position() + edge * edge * way / view.Density(screen);  // nowhere along the edge
}

void Drawing::FreeUnusedPictures() {
  if (Drawing* drawing = current<Drawing>) {
    // Asked for in frame 10, this notes 11, and Draw frees in frame 12. A later request postpones
    // it.
    drawing->_freeing_after = Clock::Current().FrameCount() + 1;
  }
}

void Drawing::Draw() {
  if (_freeing_after && Clock::Current().FrameCount() > *_freeing_after) {
    _freeing_after.reset();
    _pictures.FreeUnused();
    _atlas.FreeEmptyPages();
  }

  const View view = Camera::MainView();
  const Vector2 screen = _screen.Size();
  const Affine to_screen = view.ToPixels(screen);

  _items.clear();
  Gather(
      Stage::Current().Root(),
      {.to_screen = to_screen, .density = to_screen.x_axis.x, .clip = PixelsOf({{}, screen}, {})});
  SortFrom(0);
  // The list is complete and sorted by now, so touches are found even when nothing is painted.
  if (!_is_watched) return;

  _screen.Clear(view.background);
  for (const Item& item : _items) {
    const Color color = item.graphic->GetColor();
    const float alpha = color.alpha * item.alpha;
    if (alpha <= 0) continue;
    _painter.SetClip(item.clip);
    try {
      item.graphic->Draw({_painter, item.to_screen, item.density, color.WithAlpha(alpha)});
    } catch (...) {
      Console::Exception(std::current_exception());
      item.graphic->SetEnabled(false);  // the rest of the screen still shows
    }
  }
  _painter.Flush();
}

// Surroundings come by value, so what an object changes holds for its own graphics and
// descendants, not for its siblings.
void Drawing::Gather(const Object& object, Surroundings surroundings) {
  if (!object.IsShown()) return;

  if (const auto* canvas = object.Get<Canvas>()) {
    if (!canvas->IsEnabled()) return;
    // A canvas inside another keeps the outer transform and density.
    if (!surroundings.is_canvas) {
      surroundings.to_screen = canvas->GetView().ToPixels(_screen.Size());
      surroundings.density = Canvas::Density();
      surroundings.is_canvas = true;
    }
    surroundings.sorting = canvas->GetSorting().value_or(surroundings.sorting);
    surroundings.is_touchable &= canvas->IsTouchable();
  }
  if (const auto* group = object.Get<CanvasGroup>(); group && group->IsEnabled()) {
    surroundings.alpha *= group->Alpha();
    surroundings.is_touchable &= group->IsTouchable();
  }
  if (const auto* clip = object.Get<Clip>(); clip && clip->IsEnabled()) {
    const SDL_Rect own = PixelsOf(object.Area(), surroundings.to_screen * object.ToWorld());
    // Narrows the clip to the common part, so nested clips add up; if nothing is left, the whole
    // branch is skipped.
    if (!SDL_IntersectRect(&own, &surroundings.clip, &surroundings.clip)) return;
  }

  const std::size_t first = _items.size();
  for (const auto& component : object.Components()) {
    auto* graphic = dynamic_cast<Graphic*>(component.get());
    if (graphic && graphic->IsRunning()) Add(*graphic, surroundings);
  }
  for (const Object* child : object.Children()) Gather(*child, surroundings);

  if (const auto* group = object.Get<SortingGroup>(); group && group->IsEnabled()) {
    // Sorts the group within itself, then gives its items one sorting and their new index as
    // place, so that later sorts move them as a block. Inner groups are done by now, since the
    // children were gathered above.
    SortFrom(first);
    for (std::size_t i = first; i < _items.size(); ++i) {
      _items[i].sorting = group->GetSorting();
      _items[i].place = i;
    }
  }
}

void Drawing::Add(Graphic& graphic, const Surroundings& surroundings) {
  const Affine to_screen = surroundings.to_screen * graphic.Owner().ToWorld();
  if (to_screen.IsFlat()) return;
  _items.push_back({.sorting = graphic.GetSorting().value_or(surroundings.sorting),
                    .place = _items.size(),
                    .graphic = graphic,
                    .to_screen = to_screen,
                    .density = surroundings.density,
                    .alpha = surroundings.alpha,
                    .is_touchable = surroundings.is_touchable && graphic.IsTouchable(),
                    .clip = surroundings.clip});
}

void Drawing::SortFrom(std::size_t first) {
  // No two items share a place, so the order is definite although this sort is not stable.
  std::ranges::sort(_items.begin() + static_cast<std::ptrdiff_t>(first), _items.end(), {},
                    [](const Item& item) { return std::tie(item.sorting, item.place); });
}

Graphic* Drawing::TouchedAt(Vector2 pixel) const {
  const Vector2 place{pixel.x, _screen.Size().y - pixel.y};
  // Clips count rows from the top. On a screen of 600, a touch at height 0 gives 600 and so row
  // 599, the last one; without the subtraction it would fall outside.
  const SDL_Point point{static_cast<int>(pixel.x), static_cast<int>(std::ceil(place.y)) - 1};
  for (auto item = _items.rbegin(); item != _items.rend(); ++item) {
    // The graphic may have been destroyed or switched off since the list was made.
    Graphic* graphic = item->graphic.Get();
    if (!graphic || !graphic->IsRunning() || !item->is_touchable) continue;
    if (!SDL_PointInRect(&point, &item->clip)) continue;
    if (graphic->Bounds().Contains(item->to_screen.Inverse() * place)) return graphic;
  }
  return nullptr;
}

}  // namespace Engine
