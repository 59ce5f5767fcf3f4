#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "core/dispatchers/batcher.h"
#include "engine/runtime/random.h"
#include "engine/runtime/task.h"
#include "services/job_storage.h"
#include "telemetry/events/track_event.h"

namespace Qorvel::Qdk::Services::Track {

/// The events of one priority, from the time they are logged until they are sent.
class TrackQueue {
 public:
  using Batcher = Core::Util::Batcher<TrackEvent>;

  struct Settings {
    /// Optional. It keeps events until `Forget`.
    std::shared_ptr<Common::JobStorage> Storage;
    Core::Util::BatcherSettings Batches;
    /// So many events share a `BatchUuid`.
    int EventsPerUuid = 0;
    /// Gets each event that an earlier launch has left, before it is sent.
    std::function<void(TrackEvent&)> OnLoaded;
  };

  TrackQueue(Settings settings, Batcher::RunJob send);

  /// For any thread.
  void Add(TrackEvent event);
  /// Sends what is due. Call it at every beat at which events can be sent.
  void Beat();
  /// Doesn't wait for more events.
  void SendImmediately();

  /// Events are being sent: those that come from now on are stored apart from them.
  void BeginBatch() const;
  void Forget(const std::vector<TrackEvent>& events) const;

  Batcher& Batches() { return _batcher; }

 private:
  using OldEvents = std::deque<TrackEvent>;

  void AddOldEvents();

  const Settings _settings;

  std::mutex _mutex;  // for the three below
  /// The program's own source is for the main thread.
  Engine::Random _random{Engine::Random::SystemSeed()};
  std::string _batch_uuid;
  int _next_index = 0;

  /// Of earlier launches. They are sent batch by batch, so that no frame has to wait for them.
  Engine::Task<std::shared_ptr<OldEvents>> _old_events;

  const std::shared_ptr<Core::Util::ManualHeartBeat> _beats =
      std::make_shared<Core::Util::ManualHeartBeat>();
  Batcher _batcher;
};

}  // namespace Qorvel::Qdk::Services::Track
