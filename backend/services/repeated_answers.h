#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <optional>

#include "engine/network/http.h"

namespace Glintara::Servers {

/// A client that got no answer asks again. Where the first request has booked something, the second
/// one must not do so again: it gets the first one's answer.
class RepeatedAnswers {
 public:
  /// The answer that was given to the same request a moment ago, if it got lost.
  std::optional<Engine::HttpResponse> Find(const Engine::HttpRequest& request, Engine::Seconds now);
  void Keep(const Engine::HttpRequest& request, const Engine::HttpResponse& response,
            Engine::Seconds now);
  /// The answer to this request didn't reach the client.
  void NoteLoss(const Engine::HttpRequest& request);

 private:
  struct Given {
    Engine::HttpResponse response;
    Engine::Seconds time;
    bool is_lost = false;
  };

  /// A hash of all that tells one request from another.
  using Key = std::array<std::uint8_t, 32>;
  static Key KeyOf(const Engine::HttpRequest& request);

  std::map<Key, Given> _given;
};

}  // namespace Glintara::Servers
