#pragma once

#include <filesystem>
#include <mutex>
#include <string>

#include "backend/world/database.h"
#include "backend/world/keys.h"
#include "backend/world/players.h"
#include "backend/world/tokens.h"
#include "engine/runtime/clock.h"
#include "engine/runtime/random.h"

namespace Glintara::Servers {

/// "2026-12-23T12:05:00Z", for a time in Unix seconds.
inline std::string TimeText(std::int64_t time) {
  return Engine::TimeText(Engine::UtcTime(std::chrono::seconds(time)), "%Y-%m-%dT%H:%M:%SZ");
}

/// What the game server and the web services share.
///
/// One thing happens at a time: whoever brings news from outside (a request, bytes, a timer that is
/// due, a word of steering) holds `mutex` until the servers are done with it.
struct World {
  World(Engine::Clock& its_clock, Engine::Random& its_random, const std::filesystem::path& store)
      : clock(its_clock), random(its_random), database(store) {}

  Engine::UtcTime UtcNow() const {
    return clock.UtcNow() + std::chrono::round<Engine::UtcTime::duration>(ahead);
  }
  std::string TimeText() const { return Servers::TimeText(Now()); }
  /// In Unix seconds.
  std::int64_t Now() const {
    return std::chrono::floor<std::chrono::seconds>(UtcNow()).time_since_epoch().count();
  }

  mutable std::recursive_mutex mutex;
  Engine::Clock& clock;
  /// For everything but secrets.
  Engine::Random& random;
  /// The address of the web services, for the answers that name it.
  std::string web_address = "https://localhost:8443";
  /// The port of the game server on this machine.
  int game_port = 7070;
  /// How far the servers' time is ahead of the clock, because somebody has skipped some of it.
  Engine::Seconds ahead{0};
  Database database;
  Players players{database, Now()};
  Tokens tokens{database};
  Keys keys{database};
};

}  // namespace Glintara::Servers
