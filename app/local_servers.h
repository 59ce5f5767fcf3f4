#pragma once

#include <optional>
#include <string>

/// The servers that come with the game, for when the configuration names no others.
namespace Glintara::LocalServers {

/// Starts the servers in a program of their own, unless they run already. They end by themselves
/// when no game has used them for a while.
void Start();

struct News {
  /// What the game has to know of them, as lines of a configuration.
  std::string settings;
  /// Why the servers can't start.
  std::optional<std::string> trouble;
  /// The servers' store was damaged, and the progress of all players is lost.
  bool begin_anew = false;
};

/// Starts the servers, too, and waits until they can be reached.
News StartAndWait();

}  // namespace Glintara::LocalServers
