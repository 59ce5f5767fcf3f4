#pragma once

#include "engine/device/display.h"

/// The size of the screen in pixels, and its dots per inch; 0 when unknown.
namespace Qorvel::Core::EngineUtil::ScreenInfo {

inline int Width() {
  return Engine::Display::Current().width;
}
inline int Height() {
  return Engine::Display::Current().height;
}
inline float Dpi() {
  return Engine::Display::Current().dpi;
}

}  // namespace Qorvel::Core::EngineUtil::ScreenInfo
