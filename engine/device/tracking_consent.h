#pragma once

#include <functional>
#include <utility>

#include "engine/runtime/listeners.h"
#include "engine/runtime/task.h"

namespace Engine {

/// Whether the player lets the game know them in other apps, too. Some systems ask the player
/// themselves. For the main thread.
class TrackingConsent {
 public:
  virtual ~TrackingConsent() = default;

  /// Asks the player where the system wants it so.
  virtual Task<bool> Request() = 0;

  // What happens with the system's question.
  Handle OnSeen(std::function<void()> listener) { return _seen.Add(std::move(listener)); }
  Handle OnAccepted(std::function<void()> listener) { return _accepted.Add(std::move(listener)); }
  Handle OnRejected(std::function<void()> listener) { return _rejected.Add(std::move(listener)); }

 protected:
  Listeners<> _seen;
  Listeners<> _accepted;
  Listeners<> _rejected;
};

}  // namespace Engine
