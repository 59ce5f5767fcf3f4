/*
 * Opens an SDL window, on the display or offscreen, with a renderer, and takes each frame from
 * Clear to Present. Clear decides whether the frame is painted straight into the window or into a
 * smaller texture, which Present then stretches over the window. Capture reads whatever is being
 * painted into, so it belongs between the two. The video system is started once, so the first
 * screen settles which driver the later ones get.
 */
#include "engine/stage/pixels/screen.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <stdexcept>
#include <string_view>
#include <thread>

#include "engine/stage/pixels/color_bytes.h"

namespace Engine {

namespace {

[[noreturn]] void Fail(const std::string& what) {
  throw std::runtime_error(what + ": " + SDL_GetError());
}

// Cuts fractions off, so that a size can be compared with the window's and used for a texture:
// half of 333 becomes 166.
Vector2 WholePixels(Vector2 size) {
  return {std::trunc(size.x), std::trunc(size.y)};
}

/// Once for all screens, and until the program ends: loading the graphics driver takes long, and it
/// doesn't free what it holds when it is unloaded.
void StartVideo() {
  if (SDL_WasInit(SDL_INIT_VIDEO)) return;
  SDL_SetHint(SDL_HINT_ORIENTATIONS, "Portrait");
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) Fail("There is no display");
  // These have to be set before the window is created, which takes its context's version from
  // them.
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  // SDL counts the users of the graphics library. This additional one keeps it loaded when a
  // screen closes its window.
  SDL_GL_LoadLibrary(nullptr);
}

/// The largest portrait picture that leaves a little of the desktop free.
SDL_Point BestWindowSize() {
  // This size stands if SDL can't tell the usable one.
  SDL_Rect desktop{0, 0, 1080, 1920};
  SDL_GetDisplayUsableBounds(0, &desktop);
  // With 1920 by 1040 usable pixels, the height is min(936, 3413) = 936 and the width 526.
  const int height = std::min(desktop.h * 9 / 10, desktop.w * 16 / 9);
  return {height * 9 / 16, height};
}

}  // namespace

Screen Screen::InWindow(const std::string& title) {
  // Without a desktop, the libraries that look for one would print complaints.
  const auto is_set = [](const char* name) {
    const char* value = std::getenv(name);
    return value && *value;
  };
  if (!is_set("DISPLAY") && !is_set("WAYLAND_DISPLAY")) {
    throw std::runtime_error("There is no display");
  }
  StartVideo();
  const std::string_view driver = SDL_GetCurrentVideoDriver();
  // If InMemory came first, StartVideo has changed nothing, and the driver is still one that shows
  // nothing.
  if (driver == "offscreen" || driver == "dummy") throw std::runtime_error("There is no display");
  const auto [width, height] = BestWindowSize();
  return Screen(title, width, height, SDL_RENDERER_PRESENTVSYNC);
}

Screen Screen::InMemory(int width, int height) {
  // Has to come before StartVideo, where SDL chooses its driver.
  SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
  StartVideo();
  return Screen("", width, height, 0);
}

// The flag for vertical sync also tells the two kinds of screen apart: InMemory passes 0, and
// Present then doesn't wait.
Screen::Screen(const std::string& title, int width, int height, std::uint32_t renderer_flags)
    : _is_window((renderer_flags & SDL_RENDERER_PRESENTVSYNC) != 0) {
  // Any renderer but SDL's own in software, which can't fill large triangles.
  renderer_flags |= SDL_RENDERER_ACCELERATED;
  SDL_SetHintWithPriority(SDL_HINT_RENDER_DRIVER, "opengles2", SDL_HINT_OVERRIDE);
  SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
  _window.reset(SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                 width, height, SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI));
  if (!_window) Fail("Can't open a window");
  _renderer.reset(SDL_CreateRenderer(_window.get(), -1, renderer_flags));
  if (!_renderer) Fail("Can't draw in the window");
}

Vector2 Screen::WindowSize() const {
  SDL_Point size{};
  // The window can be resized, and on a dense display it has more pixels than the width and height
  // it was created with. So the size is asked for each time.
  SDL_GetWindowSizeInPixels(_window.get(), &size.x, &size.y);
  return {static_cast<float>(size.x), static_cast<float>(size.y)};
}

Vector2 Screen::Size() const {
  return WholePixels(WindowSize() * _resolution);
}

Rect Screen::SafeArea() const {
  // An area equal to a default Rect counts as not set, and the result then follows the window's
  // size and the resolution.
  return _safe_area == Rect() ? Rect{{}, Size()} : _safe_area;
}

void Screen::Clear(Color color) {
  // In a window of 1080 by 1920, a resolution of 0.5 and a render scale of 0.5 make Size() 540 by
  // 960 and the texture 270 by 480.
  const Vector2 size = WholePixels(Size() * _render_scale);
  if (size == WindowSize()) {
    _small_picture.reset();
  } else {
    BeginSmallPicture(size);
  }
  const auto [red, green, blue, alpha] = ToBytes(color);
  SDL_SetRenderDrawColor(_renderer.get(), red, green, blue, alpha);
  SDL_RenderClear(_renderer.get());
}

void Screen::BeginSmallPicture(Vector2 size) {
  const SDL_Point pixels{static_cast<int>(size.x), static_cast<int>(size.y)};
  SDL_Point last{};
  // Without a texture the query fails and leaves `last` at 0 by 0, so one is created. Otherwise
  // the old one serves until the size changes.
  SDL_QueryTexture(_small_picture.get(), nullptr, nullptr, &last.x, &last.y);
  if (pixels.x != last.x || pixels.y != last.y) {
    _small_picture.reset(SDL_CreateTexture(_renderer.get(), SDL_PIXELFORMAT_RGBA32,
                                           SDL_TEXTUREACCESS_TARGET, pixels.x, pixels.y));
    if (!_small_picture) Fail("Can't paint");
  }
  SDL_SetRenderTarget(_renderer.get(), _small_picture.get());
  // Lets callers draw in the units of Size() although the texture has fewer pixels. It comes after
  // the change of target, because the scale belongs to the target.
  SDL_RenderSetScale(_renderer.get(), _render_scale, _render_scale);
}

void Screen::Present() {
  if (_small_picture) {
    // The window has to be the target again before the texture can be copied to it. Without
    // rectangles, the whole texture fills the whole window.
    SDL_SetRenderTarget(_renderer.get(), nullptr);
    SDL_RenderCopy(_renderer.get(), _small_picture.get(), nullptr, nullptr);
  }
  SDL_RenderPresent(_renderer.get());
  if (!_is_window) return;

  // The display's rate is never exactly ours. So we wake a little early, and the display makes us
  // wait for the rest.
  const Seconds frame{0.95 / _frame_rate};
  const Clock& clock = Clock::Current();
  // At 60 frames the wait ends 15.8 ms after the last Present, whatever part of that the frame
  // itself has used. When the frame was late the time is negative, and sleep_for returns at once.
  std::this_thread::sleep_for(_last_frame + frame - clock.RealTime());
  _last_frame = clock.RealTime();
}

Bitmap Screen::Capture() const {
  int width = 0;
  int height = 0;
  // The size of the current target: with a small picture, the capture has that texture's size and
  // not the window's.
  SDL_GetRendererOutputSize(_renderer.get(), &width, &height);
  Bitmap picture(width, height);
  SDL_Surface& surface = picture.Surface();
  if (SDL_RenderReadPixels(_renderer.get(), nullptr, surface.format->format, surface.pixels,
                           surface.pitch) != 0) {
    Fail("Can't read the screen");
  }
  return picture;
}

}  // namespace Engine
