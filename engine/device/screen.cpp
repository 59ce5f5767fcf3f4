/*
 * Keeps one Screen for the whole program, built on first use.
 */
#include "engine/device/screen.h"

namespace Engine {

Screen& Screen::Current() {
  static Screen screen;
  return screen;
}

}  // namespace Engine
