#pragma once

#include <optional>

#include "engine/device/haptics.h"
#include "engine/runtime/current.h"
#include "engine/runtime/frame_loop.h"
#include "engine/runtime/lifetime.h"

namespace Glintara::Systems {

/// Makes the phone vibrate, unless the player has switched that off. When several things happen in
/// a frame, only the strongest is felt. Screens use the `HapticPlayer`.
class HapticSystem {
 public:
  void Play(const Engine::Haptic& haptic);

 private:
  void EndFrame();

  std::optional<Engine::Haptic> _strongest;  // of this frame
  Engine::Handle _frames =
      Engine::FrameLoop::Current().On(Engine::FramePhase::EndOfFrame, [this] { EndFrame(); });
  Engine::MakeCurrent<HapticSystem> _current{*this};
};

}  // namespace Glintara::Systems
