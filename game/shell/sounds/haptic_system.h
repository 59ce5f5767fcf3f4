#pragma once

#include <optional>

#include "engine/device/haptics.h"
#include "engine/runtime/current.h"
#include "engine/runtime/frame_loop.h"
#include "engine/runtime/lifetime.h"

namespace Glintara::Systems {

/// Lets players feel the game, unless they have switched that off. Whatever happens within a frame
/// is felt as one: its strongest impulse. For screens there is the `HapticPlayer`.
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
