/*
 * Hands out one shared display record, created at the first call.
 */
#include "engine/device/display.h"

namespace Engine {

Display& Display::Current() {
  static Display display;
  return display;
}

}  // namespace Engine
