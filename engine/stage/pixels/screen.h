#pragma once

#include <SDL.h>
#include <memory>
#include <string>

#include "engine/runtime/clock.h"
#include "engine/runtime/current.h"
#include "engine/stage/geometry/color.h"
#include "engine/stage/geometry/geometry.h"
#include "engine/stage/pixels/bitmap.h"

namespace Engine {

/// What the player looks at, and the renderer that fills it. Sizes are in pixels. While it lives it
/// is the current screen.
class Screen {
 public:
  static Screen& Current() { return *current<Screen>; }

  /// A portrait window as large as the display allows. Throws std::runtime_error when there is no
  /// display.
  static Screen InWindow(const std::string& title);
  /// The same pictures without a display, for tests and screenshots. A program that has begun with
  /// one kind of screen stays with it.
  static Screen InMemory(int width, int height);

  Vector2 Size() const;

  /// Makes the picture smaller than the screen, and stretches it: with 0.5 it has half the width
  /// and half the height.
  void SetResolution(float part) { _resolution = part; }
  /// Paints fewer pixels in each direction. Unlike the resolution, this changes no size.
  void SetRenderScale(float scale) { _render_scale = scale; }

  /// What no notch and no rounded corner covers; the whole screen unless it was set. SDL 2 can't
  /// tell: on a phone, its system has to be asked.
  Rect SafeArea() const;
  void SetSafeArea(const Rect& area) { _safe_area = area; }

  /// Frames in a second, at most.
  int FrameRate() const { return _frame_rate; }
  void SetFrameRate(int frames) { _frame_rate = frames; }

  SDL_Renderer& Renderer() const { return *_renderer; }

  /// Begins a picture.
  void Clear(Color color);
  /// Shows what was drawn since the last time. In a window it comes back when the next frame is
  /// due.
  void Present();
  /// What was drawn and not yet presented.
  Bitmap Capture() const;

 private:
  struct Close {
    void operator()(SDL_Window* window) const { SDL_DestroyWindow(window); }
    void operator()(SDL_Renderer* renderer) const { SDL_DestroyRenderer(renderer); }
    void operator()(SDL_Texture* texture) const { SDL_DestroyTexture(texture); }
  };

  Screen(const std::string& title, int width, int height, std::uint32_t renderer_flags);

  Vector2 WindowSize() const;
  void BeginSmallPicture(Vector2 size);

  std::unique_ptr<SDL_Window, Close> _window;
  std::unique_ptr<SDL_Renderer, Close> _renderer;
  /// The picture is painted here while it has fewer pixels than the window.
  std::unique_ptr<SDL_Texture, Close> _small_picture;
  float _resolution = 1;
  float _render_scale = 1;
  Rect _safe_area;
  const bool _is_window;
  int _frame_rate = 60;
  Seconds _last_frame{0};
  MakeCurrent<Screen> _current{*this};
};

}  // namespace Engine
