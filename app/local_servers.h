#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "backend/settings/client_settings.h"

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
  /// Where they are, and what else they have written down.
  Servers::ClientSettings::Notice notice;
  /// Where it is written.
  std::filesystem::path folder;

  /// Something else has taken a port while the servers were away, so they use another one now.
  bool HaveMoved() const;
};

/// Starts the servers, too, and waits until they can be reached. `folder` is the user's own: all
/// profiles share the servers.
News StartAndWait(const std::filesystem::path& folder);

}  // namespace Glintara::LocalServers
