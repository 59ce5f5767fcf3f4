#pragma once

#include <deque>
#include <set>
#include <string>
#include <utility>

#include "backend/services/web_call.h"
#include "core/json/json_value.h"

namespace Glintara::Servers {

/// What games tell about themselves and their players. The last events are kept, so that they can
/// be looked at.
class Telemetry {
 public:
  using Event = Qorvel::Core::JsonUtil::JsonObject;

  /// Keeps the events of this request. The answer names those that lack something. An event that
  /// has come before isn't kept again.
  Engine::HttpResponse Take(const WebCall& call);

  /// The newest one last.
  const std::deque<Event>& Events() const { return _events; }

 private:
  static constexpr std::size_t MostEvents = 1000;
  using Id = std::pair<std::string, int>;

  void Keep(Id id, Event event);

  std::deque<Event> _events;
  std::deque<Id> _ids;  // in the same order
  std::set<Id> _known;
};

}  // namespace Glintara::Servers
