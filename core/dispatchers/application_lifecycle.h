#pragma once

#include <utility>

#include "core/dispatchers/action.h"
#include "engine/runtime/shared_listeners.h"

namespace Qorvel::Core::Util {

/// Tells the core library's packages when the application starts, pauses, resumes and stops. The
/// application calls the functions at the top, the packages listen.
class ApplicationLifecycle {
 public:
  void Start() { _started.Call(); }
  void Update(float delta_time_seconds) { _updated.Call(delta_time_seconds); }
  /// `paused` is true when the application goes to the background, false when it comes back.
  void Pause(bool paused) { _paused.Call(paused); }
  void Stop() { _stopped.Call(); }

  Engine::Handle OnStarted(Action listener) { return _started.Add(std::move(listener)); }
  Engine::Handle OnUpdated(std::function<void(float)> listener) {
    return _updated.Add(std::move(listener));
  }
  Engine::Handle OnPaused(std::function<void(bool)> listener) {
    return _paused.Add(std::move(listener));
  }
  Engine::Handle OnStopped(Action listener) { return _stopped.Add(std::move(listener)); }

 private:
  Engine::SharedListeners<> _started;
  Engine::SharedListeners<float> _updated;
  Engine::SharedListeners<bool> _paused;
  Engine::SharedListeners<> _stopped;
};

}  // namespace Qorvel::Core::Util
