#pragma once

#include <optional>
#include <string>

/// The servers that come with the game, for when the configuration names no others.
namespace Glintara::LocalServers {

/// Starts them, in a program of their own. Where they run already, nothing happens. They end by
/// themselves when no game has been there for a while.
void Start();

struct News {
  /// What the game has to know of them, as lines of a configuration.
  std::string settings;
  /// Why they can't start.
  std::optional<std::string> trouble;
  /// Their store was damaged, and everybody's progress is lost.
  bool begin_anew = false;
};

/// Starts them, too, and waits until they can be reached.
News StartAndWait();

}  // namespace Glintara::LocalServers
