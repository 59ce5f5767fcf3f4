#pragma once

#include <functional>
#include <utility>

#include "engine/runtime/listeners.h"
#include "engine/runtime/task.h"

namespace Engine {

/// Whether the player allows the game to recognise them in other apps, too. Some systems ask the
/// player themselves. For the main thread.
class TrackingConsent {
 public:
  virtual ~TrackingConsent() = default;

  /// Asks the player, on systems that require it.
  virtual Task<bool> Request() = 0;

  // Tell that the player has seen the system's question, and how they have answered it.
  Handle OnSeen(std::function<void()> listener) { return _seen.Add(std::move(listener)); }
  Handle OnAccepted(std::function<void()> listener) { return _accepted.Add(std::move(listener)); }
  Handle OnRejected(std::function<void()> listener) { return _rejected.Add(std::move(listener)); }

 protected:
  Listeners<> _seen;
  Listeners<> _accepted;
  Listeners<> _rejected;
};

}  // namespace Engine
