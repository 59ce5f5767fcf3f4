#pragma once

#include "engine/device/screen.h"

/// The size of the screen in pixels, and how fine it is; 0 when nobody knows.
namespace Qorvel::Core::EngineUtil::ScreenInfo {

inline int Width() {
  return Engine::Screen::Current().width;
}
inline int Height() {
  return Engine::Screen::Current().height;
}
inline float Dpi() {
  return Engine::Screen::Current().dpi;
}

}  // namespace Qorvel::Core::EngineUtil::ScreenInfo
