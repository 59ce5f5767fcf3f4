#pragma once

#include <string>

/// The servers that come with the game, for when the configuration names no others.
namespace Glintara::LocalServers {

/// Starts them, in a program of their own. Where they run already, nothing happens. They end by
/// themselves when no game has been there for a while.
void Start();

/// What the game has to know of them, as lines of a configuration. Waits until they can be reached.
std::string Settings();

}  // namespace Glintara::LocalServers
