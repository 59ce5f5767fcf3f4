#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/network/http.h"
#include "engine/runtime/clock.h"

namespace Glintara::Servers {

/// Trouble that somebody has asked for. It waits for the next request to a path, and comes once.
class Faults {
 public:
  struct Fault {
    /// The request isn't carried out; this is the answer.
    std::optional<Engine::HttpResponse> instead;
    /// It is carried out, and the answer gets lost.
    bool loses_answer = false;
    Engine::Seconds delay{0};
  };

  /// "cut /game/login before", "answer /game/login 500 {}", "delay /game/login 50". False for other
  /// words.
  bool Steer(const std::vector<std::string>& words);

  /// What is to happen to this request.
  Fault Take(const std::string& path);

 private:
  std::map<std::string, Fault> _waiting;
};

/// What a client sees of an answer that never came.
Engine::HttpResponse LostAnswer();

}  // namespace Glintara::Servers
