#pragma once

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
  Listeners<> OnSeen;
  Listeners<> OnAccepted;
  Listeners<> OnRejected;
};

}  // namespace Engine
