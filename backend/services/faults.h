#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/network/http.h"
#include "engine/runtime/clock.h"

namespace Glintara::Servers {

/// Faults of the web services, made on purpose for tests. Each waits for the next request to its
/// path, and happens once.
class Faults {
 public:
  struct Fault {
    /// The request isn't carried out; this is the answer.
    std::optional<Engine::HttpResponse> instead;
    /// It is carried out, and the answer gets lost.
    bool loses_answer = false;
    Engine::Seconds delay{0};
  };

  /// The commands "cut /game/login before", "answer /game/login 500 {}" and "delay /game/login 50".
  /// False for any other.
  bool Steer(const std::vector<std::string>& words);

  /// The fault for this request. It won't happen again.
  Fault Take(const std::string& path);

 private:
  std::map<std::string, Fault> _waiting;
};

/// What a client sees of an answer that never came.
Engine::HttpResponse LostAnswer();

}  // namespace Glintara::Servers
