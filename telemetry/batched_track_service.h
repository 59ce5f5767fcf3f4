#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/dispatchers/thread_dispatcher_base.h"
#include "core/web/net_status.h"
#include "telemetry/app_load_ids.h"
#include "telemetry/events/calls.h"
#include "telemetry/events/q_track_event.h"
#include "telemetry/events/social_calls.h"
#include "telemetry/flood_window.h"
#include "telemetry/track_queue.h"
#include "telemetry/track_service_json.h"

namespace Qorvel::Qdk::Services::Track {

enum class TrackEventDroppedCause {
  QueueSizeExceeded,
  MaxRetriesReached,
  Canceled,
  CallsSentMaxFloodControl,
  CallsQueuedMaxFloodControl,
  BatchesSentMaxFloodControl
};

struct DroppedEvent {
  TrackEvent Event;
  TrackEventDroppedCause Cause{};
  /// What the listener said who cancelled it.
  std::optional<std::string> CancelReason;
};

/// Takes everything that the game and its packages tell telemetry, and sends it in batches as soon
/// as the device is online and a player is signed in. What it has taken outlives the program.
///
///     service.Log(QTrackClientMemory{.ClientMemory = "512"});
///     service.LogCount("ping", 1, {.Kingdom = build_number});
class BatchedTrackService : public std::enable_shared_from_this<BatchedTrackService> {
 public:
  /// Where the service gets everything from.
  struct Parts {
    std::shared_ptr<TrackServiceJson> Sender;
    std::shared_ptr<Common::ServiceClient> Client;
    std::shared_ptr<Core::Net::NetStatus> NetStatus;
    std::shared_ptr<Core::Util::ThreadDispatcherBase> MainThread;
    std::shared_ptr<Core::Util::IHeartBeat> HeartBeat;
    std::shared_ptr<AppLoadIds> AppLoadIds;
    std::shared_ptr<TrackHooks> Hooks;
  };

  BatchedTrackService(Parts parts, const TrackSettings& settings);
  /// Takes nothing from now on. What waits is sent by the next launch.
  void Dispose();

  /// For any thread. Returns false when the event lacks something that it needs.
  bool Log(TrackEvent event);
  /// For every event and every call that telemetry knows.
  template <Record T>
  bool Log(const T& event) {
    return Log(ToTrackEvent(event));
  }
  bool LogCount(std::string counter, std::int64_t value, Taxonomy taxonomy = {},
                std::string attribute = {});

  // These wait until a player is signed in, who counts when the call names no other.
  Engine::Task<bool> LogMessage(MessageCall call);
  Engine::Task<bool> LogMessageClick(MessageClickCall call);

  // All below is for the main thread.

  /// Doesn't wait until there are more events. Works while the batchers are paused, too.
  void SendImmediately();
  void PauseBatchers();
  void ResumeBatchers();

  /// See `AppLoadIds`.
  std::int64_t CurrentAppLoadId();
  std::int64_t InitializeAppLoadId(const std::string& action, bool is_analytics_triggered);
  std::int64_t RefreshAppLoadId(const std::string& action, bool is_analytics_triggered);

  /// Listeners may cancel events of the batch that is about to be sent.
  Engine::Handle OnBeforeSend(
      std::function<void(std::vector<Core::Util::CancelableJob<TrackEvent>>&)> listener) {
    return _before_send.Add(std::move(listener));
  }
  /// The event won't be sent by this launch; if it was stored, by the next.
  Engine::Handle OnDropped(std::function<void(const DroppedEvent&)> listener) {
    return _dropped.Add(std::move(listener));
  }
  Engine::Handle OnAfterSent(std::function<void(const std::vector<TrackEvent>&)> listener) {
    return _after_sent.Add(std::move(listener));
  }
  /// An attempt to send a batch has ended.
  Engine::Handle OnBatchFlush(std::function<void(bool success, bool is_high_priority)> listener) {
    return _batch_flush.Add(std::move(listener));
  }

 private:
  using Batcher = TrackQueue::Batcher;

  TrackQueue::Settings QueueSettings(const Core::Util::BatcherSettings& batches, const char* folder,
                                     int events_per_uuid);
  Batcher::RunJob Sending(TrackQueue& queue);
  TrackQueue& QueueOf(const TrackEvent& event) { return event.IsHighPriority ? _high : _normal; }

  template <class Call>
  Engine::Task<bool> LogWithPlayer(Call call, std::optional<Common::Pid> Call::* player);
  void Accept(TrackEvent event);
  void AddPlayer(TrackEvent& event) const;
  AppLoadIds::Log Accepting();

  bool CanSend() const;
  void Beat();
  void ControlFlood(std::vector<Core::Util::CancelableJob<TrackEvent>>& batch);
  void Send(TrackQueue& queue, const Batcher::Jobs& events, const Batcher::Callback& end);
  void EndBatch(TrackQueue& queue, const Batcher::Jobs& events, const Batcher::Callback& end,
                const Engine::Task<LogEventsResult>& sent);
  void TellOfDrop(const Core::Util::JobDroppedEventArgs<TrackEvent>& dropped);

  const Parts _parts;
  const TrackSettings _settings;

  std::atomic<bool> _is_disposed = false;
  /// Nobody is really signed in then.
  std::atomic<bool> _is_session_expired = false;
  FloodWindow _queued;
  FloodWindow _sent;
  FloodWindow _sent_batches;

  Engine::SharedListeners<std::vector<Core::Util::CancelableJob<TrackEvent>>&> _before_send;
  Engine::SharedListeners<const DroppedEvent&> _dropped;
  Engine::SharedListeners<const std::vector<TrackEvent>&> _after_sent;
  Engine::SharedListeners<bool, bool> _batch_flush;

  TrackQueue _normal;
  TrackQueue _high;
  Engine::Lifetime _listening;
};

}  // namespace Qorvel::Qdk::Services::Track
