#pragma once

#include "app/package_provider.h"
#include "app/player.h"
#include "app/systems_provider.h"
#include "core/signals/signal_command_map.h"
#include "core/web/net_status.h"
#include "engine/runtime/lifetime.h"
#include "framework/web/game_version.h"

namespace Glintara {

/// What lives as long as the game: what it knows, what it has from others, and what it does without
/// a screen. Everything may use what was made before it.
class Shell {
 public:
  /// A player who was away for longer than this has to log in anew.
  static constexpr Engine::Seconds AllowedPausedTime{180};

  Shell();
  Shell(const Shell&) = delete;
  Shell& operator=(const Shell&) = delete;

  /// The player can't see the game any more, or is back after so much time.
  void OnApplicationPause(bool is_paused, Engine::Seconds away = {});
  void OnApplicationQuit();

  /// Whether the online services can be reached.
  Qorvel::Core::Net::NetStatus& Online() const {
    return *_packages.services.Get<Qorvel::Core::Net::NetStatus>();
  }

 private:
  void BindSignals();
  /// Tells telemetry what happens to the game as a whole.
  void BindTracking();

  const Qtr::Build::GameVersion _version;
  PackageProvider _packages{_version};
  SystemsProvider _systems{_packages.services, _version};
  /// On the heap, where the sanitizer notices whoever still uses the last player.
  std::unique_ptr<Player> _player = std::make_unique<Player>(_packages.services, 0);
  Pennoro::Core::Commands::SignalCommandMap _commands;
  Engine::Lifetime _listening;
};

}  // namespace Glintara
