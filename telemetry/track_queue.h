#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

#include "core/dispatchers/batcher.h"
#include "engine/runtime/random.h"
#include "engine/runtime/task.h"
#include "services/job_storage.h"
#include "telemetry/batch_id.h"

namespace Qorvel::Qdk::Services::Track {

/// The events of one priority, from the time they are logged until they are sent.
class TrackQueue {
 public:
  using Batcher = Core::Util::Batcher<TrackEvent>;

  struct Settings {
    /// Optional. It keeps events until `Forget`.
    std::shared_ptr<Common::JobStorage> Storage;
    /// Whether the storage is read on the main thread. Otherwise a worker does that.
    bool IsStorageForMainThread = false;
    Core::Util::BatcherSettings Batches;
    /// So many events share a `BatchUuid`.
    int EventsPerUuid = 0;
    /// Gets each event that an earlier launch has left, before it is sent.
    std::function<void(TrackEvent&)> OnLoaded;
  };

  TrackQueue(Settings settings, Batcher::RunJob send);

  // For any thread. Every event gets its ids first, even if it isn't added then.
  void GiveId(TrackEvent& event);
  void Add(TrackEvent event);

  /// Sends what is due. Call it at every beat at which events can be sent.
  void Beat();
  /// Doesn't wait for more events.
  void SendImmediately();

  /// Events are being sent: those that come from now on are stored apart from them.
  void BeginBatch() const;
  void Forget(const std::vector<TrackEvent>& events) const;

  /// The listener is called on any thread, at once if they have been read already.
  void OnOldEventsRead(std::function<void()> listener);
  /// What earlier launches have left and isn't queued yet. It won't be sent by this launch.
  std::deque<TrackEvent> TakeOldEvents();

  Batcher& Batches() { return _batcher; }

 private:
  using OldEvents = std::deque<TrackEvent>;

  void AddOldEvents();

  const Settings _settings;

  std::mutex _mutex;  // for the two below
  /// Has a source of its own, because the program's is for the main thread only.
  Engine::Random _random{Engine::Random::SystemSeed()};
  std::optional<BatchId> _batch;

  /// The events of earlier launches. They are sent batch by batch, so that no frame has to wait for
  /// them.
  Engine::Task<std::shared_ptr<OldEvents>> _old_events;
  /// For events that the first versions have stored without ids.
  std::optional<BatchId> _old_batch;

  const std::shared_ptr<Core::Util::ManualHeartBeat> _beats =
      std::make_shared<Core::Util::ManualHeartBeat>();
  Batcher _batcher;
};

}  // namespace Qorvel::Qdk::Services::Track
