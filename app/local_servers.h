#pragma once

#include <atomic>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>

#include "backend/settings/client_settings.h"
#include "core/web/net_status.h"
#include "engine/runtime/lifetime.h"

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
};

/// Starts the servers, too, and waits until they can be reached. `folder` is the user's own: all
/// profiles share the servers.
News StartAndWait(const std::filesystem::path& folder);

/// Starts the servers again whenever the running game has lost them: they end by themselves when
/// none has used them for a while, as after a pause.
class Keeper {
 public:
  /// `last` is where the game looks for the servers.
  Keeper(Qorvel::Core::Net::NetStatus& online, const News& last,
         const std::function<void()>& start = Start);

  /// The servers have another port now, because something else has taken theirs while they were
  /// away, or other keys: they have started for the first time, or with a new store. Only a new
  /// game finds them.
  bool HaveMoved() const { return _have_moved; }

 private:
  std::atomic<bool> _have_moved = false;
  Engine::Lifetime _keeping;
};

}  // namespace Glintara::LocalServers
