#pragma once

#include <string>

#include "core/values/guid.h"
#include "telemetry/events/track_event.h"

namespace Qorvel::Qdk::Services::Track {

/// Gives events an id together, and an index each. The service knows by both whether one has come
/// before.
class BatchId {
 public:
  explicit BatchId(Engine::Random& random = Engine::Random::Current())
      : _uuid(Core::Util::NewGuid(random)) {}

  void GiveTo(TrackEvent& event) {
    event.BatchUuid = _uuid;
    event.BatchIndex = _given++;
  }
  int Given() const { return _given; }

 private:
  std::string _uuid;
  int _given = 0;
};

}  // namespace Qorvel::Qdk::Services::Track
