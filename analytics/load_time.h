#pragma once

#include <optional>
#include <utility>

#include "engine/runtime/clock.h"

namespace Qorvel::Metrics::Analytics {

/// What players wait for until they can play.
enum class LoadType { ColdBoot, AfterResume, AfterStopInteractive };

/// Measures how long they wait, without the time in the background.
class LoadTime {
 public:
  struct Load {
    LoadType Type{};
    Engine::Seconds Duration{0};
  };

  /// The player has waited for so long already. An earlier wait that hasn't ended goes on.
  void Begin(LoadType type, Engine::Seconds duration = {}) {
    if (!_load) _load = Load{type, duration};
    if (!_since) _since = Engine::Clock::Current().RealTime();
  }
  void Pause() {
    if (_load && _since) _load->Duration += Engine::Clock::Current().RealTime() - *_since;
    _since.reset();
  }
  /// None when the player wasn't waiting.
  std::optional<Load> End() {
    Pause();
    return std::exchange(_load, std::nullopt);
  }

 private:
  std::optional<Load> _load;
  std::optional<Engine::Seconds> _since;
};

}  // namespace Qorvel::Metrics::Analytics
