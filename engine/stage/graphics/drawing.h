#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/runtime/current.h"
#include "engine/runtime/frame_loop.h"
#include "engine/stage/graphics/graphic.h"
#include "engine/stage/graphics/sorting.h"
#include "engine/stage/pixels/fonts.h"
#include "engine/stage/pixels/pictures.h"
#include "engine/stage/pixels/screen.h"

namespace Engine {

/// Draws what is on the stage, once a frame, and keeps the pictures and fonts for it. Has to be
/// destroyed before the screen.
class Drawing {
 public:
  static Drawing& Current() { return *current<Drawing>; }

  Drawing(FrameLoop& loop, Screen& screen);

  /// The picture with this name in the assets; null for an empty name, even where nothing is drawn.
  static std::shared_ptr<Picture> GetPicture(std::string_view name) {
    return name.empty() ? nullptr : Current()._pictures.Get(name);
  }
  Fonts& GetFonts() { return _fonts; }
  /// A white pixel, for plain areas.
  const TexturePart& White() const { return _white.Part(); }

  /// When nobody watches, a frame costs little: it is known what lies where, and nothing is
  /// painted.
  void SetWatched(bool is_watched) { _is_watched = is_watched; }

  /// Makes what a hidden object will show, away from the main thread. Ends when the object can be
  /// seen without delay; at once unless `SetPreparing` has said that this is wanted.
  static Task<> Prepare(Ref<Object> made);
  /// Runs that have to look the same every time switch this off: `Prepare` then ends at once.
  void SetPreparing(bool is_preparing) { _is_preparing = is_preparing; }

  /// Where an object lies just beyond an edge of the screen, whatever the size of both: the upper
  /// edge is {0, 1}, the left one {-1, 0}. What flies in starts there, and what leaves goes there:
  ///
  ///     Tween::Move(slingshot, Drawing::Outside(slingshot, {0, -1}), 0.35s);
  ///
  /// Only the object's own rectangle or picture counts, not its children.
  static Vector2 Outside(const Object& object, Vector2 edge);

  /// Gives back the memory of pictures that no object holds any more, as soon as what has just been
  /// destroyed is gone.
  static void FreeUnusedPictures();

  /// The graphic that takes a touch at `pixel`, as it was last drawn; `pixel` is counted from the
  /// lower left of the screen.
  Graphic* TouchedAt(Vector2 pixel) const;

 private:
  /// What the parents of an object decide for it.
  struct Surroundings {
    Affine to_screen;
    /// Pixels in a unit where nothing is scaled.
    float density;
    Sorting sorting;
    float alpha = 1;
    bool is_touchable = true;
    bool is_canvas = false;
    /// In pixels from the upper left.
    SDL_Rect clip;
  };

  /// A graphic as it is drawn in this frame.
  struct Item {
    Sorting sorting;
    std::size_t place;  // among those with the same sorting
    Ref<Graphic> graphic;
    Affine to_screen;
    float density;
    float alpha;
    bool is_touchable;
    SDL_Rect clip;
  };

  void Draw();
  void Gather(const Object& object, Surroundings surroundings);
  void Add(Graphic& graphic, const Surroundings& surroundings);
  void SortFrom(std::size_t first);
  void Try(const Object& object, float density);

  Screen& _screen;
  Atlas _atlas;
  Pictures _pictures;
  Fonts _fonts;
  Atlas::Place _white;
  Painter _painter;

  std::vector<Item> _items;
  bool _is_watched = true;
  bool _is_preparing = false;
  /// The last frame in which something that was destroyed may still hold pictures.
  std::optional<std::int64_t> _freeing_after;

  MakeCurrent<Drawing> _current{*this};
  Handle _draw;
  Handle _present;
};

}  // namespace Engine
