#pragma once

namespace Engine {

/// What the device says of the display that the game is shown on. Whoever opens the window fills
/// this in; all is 0 before, and when there is no display. For the main thread.
struct Display {
  int width = 0;
  int height = 0;
  float dpi = 0;
  int refresh_rate = 0;
  int display_count = 0;

  static Display& Current() {
    static Display display;
    return display;
  }
};

}  // namespace Engine
