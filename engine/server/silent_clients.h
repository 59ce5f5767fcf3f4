#pragma once

#include <map>
#include <vector>

#include "engine/runtime/clock.h"

namespace Engine {

/// Connections on which nobody has said anything yet: they wait here, and take no thread.
class SilentClients {
 public:
  /// Clients come through the socket `door`.
  SilentClients(int door, const Clock& clock);
  /// Closes the connections that still wait.
  ~SilentClients();
  SilentClients(const SilentClients&) = delete;

  void Add(int client);
  /// Makes room when the machine has no file handle left.
  void CloseOldest();

  /// Waits for a moment. Returns the clients that have begun to speak, which don't belong here any
  /// more, and the door if somebody stands there.
  std::vector<int> WaitForSpeakers();

 private:
  void Watch(int socket) const;

  const Clock& _clock;
  const int _watch;
  std::map<int, Seconds> _since;  // by socket
};

}  // namespace Engine
