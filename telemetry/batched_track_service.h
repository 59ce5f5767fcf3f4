#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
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
  BatchesSentMaxFloodControl,
  ServiceDisposed,
  PreconditionFailed,
  Refused
};

struct DroppedEvent {
  TrackEvent Event;
  TrackEventDroppedCause Cause{};
  /// The reason given by the listener that cancelled the event.
  std::optional<std::string> CancelReason;
};

/// Whether telemetry takes something, and why not. Unlike other results, this one may be ignored:
/// most callers don't need to know.
struct LogResult : Core::Util::Result<TrackEventDroppedCause> {
  using Result::Result;
  LogResult() = default;
  explicit operator bool() const { return IsSuccessful(); }
};

/// Takes everything that the game and its packages tell telemetry, and sends it in batches as soon
/// as the device is online and a player is signed in. What it has taken outlives the program.
///
///     service.Log(QTrackClientMemory{.ClientMemory = "512"});
///     service.LogCount("ping", 1, {.Kingdom = build_number});
class BatchedTrackService : public std::enable_shared_from_this<BatchedTrackService> {
 public:
  /// What the service needs to work.
  struct Parts {
    std::shared_ptr<TrackServiceJson> Sender;
    std::shared_ptr<Common::ServiceClient> Client;
    std::shared_ptr<Core::Net::NetStatus> NetStatus;
    std::shared_ptr<Core::Util::ThreadDispatcherBase> MainThread;
    std::shared_ptr<Core::Util::IHeartBeat> HeartBeat;
    std::shared_ptr<AppLoadIds> AppLoadIds;
    std::shared_ptr<TrackHooks> Hooks;
    /// Needed only when events are stored in the preferences.
    std::shared_ptr<Core::Util::Preferences> Preferences{};
  };

  BatchedTrackService(Parts parts, const TrackSettings& settings);
  /// Takes nothing from now on. What waits is sent by the next launch.
  void Dispose();

  /// For any thread. Fails when the event lacks something that it needs.
  LogResult Log(TrackEvent event);
  /// For every event and every call that telemetry knows.
  template <Record T>
  LogResult Log(const T& event) {
    return Log(ToTrackEvent(event));
  }
  LogResult LogCount(std::string counter, std::int64_t value, Taxonomy taxonomy = {},
                     std::string attribute = {});
  // Many at once: `{ToTrackEvent(count), ToTrackEvent(install)}`. Whether each is taken, in their
  // order: one that isn't doesn't keep the others out.
  std::vector<LogResult> LogBatch(std::vector<TrackEvent> calls);
  std::vector<bool> LogMulti(std::vector<TrackEvent> calls);

  // On other platforms, these inform advertisers. Here, they succeed and have no effect.
  LogResult LogConversionValue(int) { return {}; }
  LogResult LogIosAppTrackingTransparencyConsent(const std::string& /*surface*/,
                                                 const std::string& /*status*/ = {}) {
    return {};
  }
  LogResult LogIosAdNetworkAttributionRegistration() { return {}; }
  LogResult LogWindowsAdTracking() { return {}; }

  // These wait until a player is signed in. The call is about that player if it names no other.
  Engine::Task<LogResult> LogMessage(MessageCall call);
  Engine::Task<LogResult> LogMessageClick(MessageClickCall call);

  // All below is for the main thread.

  /// Doesn't wait until there are more events. Works while the batchers are paused, too.
  void SendImmediately();
  void PauseBatchers();
  void ResumeBatchers();

  // See `AppLoadIds`. None after `Dispose`.
  using AppLoadIdOrNone = std::optional<std::int64_t>;
  /// The id of this launch.
  AppLoadIdOrNone AppLoadId() { return InitializeAppLoadId("ColdAppLoadId", false); }
  AppLoadIdOrNone CurrentAppLoadId();
  AppLoadIdOrNone InitializeAppLoadId(const std::string& action = "DeprecatedAPI",
                                      bool is_analytics_triggered = false);
  AppLoadIdOrNone RefreshAppLoadId(const std::string& action = "DeprecatedAPI",
                                   bool is_analytics_triggered = false);

  /// The ids of the signed-in player.
  std::optional<std::string> CurrentQid() const;
  std::optional<std::string> CurrentPlayerId() const;

  BatchedTrackSettings Settings() const;
  /// Applies at once. Returns false, and changes nothing, when a limit or a time is below 0.
  bool SetSettings(const BatchedTrackSettings& settings);
  /// Called only when a setting has really changed.
  Engine::Handle OnSettingsChanged(std::function<void()> listener) {
    return _settings_changed.Add(std::move(listener));
  }

  /// Listeners may cancel events of the batch that is about to be sent.
  Engine::Handle OnBeforeSend(
      std::function<void(std::vector<Core::Util::CancelableJob<TrackEvent>>&)> listener) {
    return _before_send.Add(std::move(listener));
  }
  /// The event won't be sent by this launch; if it was stored, by the next, unless the telemetry
  /// service has refused it.
  Engine::Handle OnDropped(std::function<void(const DroppedEvent&)> listener) {
    return _dropped.Add(std::move(listener));
  }
  /// An earlier launch has left the event, and it is queued again.
  Engine::Handle OnLoaded(std::function<void(const TrackEvent&)> listener) {
    return _loaded.Add(std::move(listener));
  }
  /// The disk is full: when the program ends before this event is sent, it is lost.
  Engine::Handle OnInsufficientJobStorage(std::function<void(const TrackEvent&)> listener) {
    return _not_stored.Add(std::move(listener));
  }
  Engine::Handle OnAfterSent(std::function<void(const std::vector<TrackEvent>&)> listener) {
    return _after_sent.Add(std::move(listener));
  }
  /// An attempt to send a batch has ended, successfully if the batch won't be sent again.
  Engine::Handle OnBatchFlush(std::function<void(bool success, bool is_high_priority)> listener) {
    return _batch_flush.Add(std::move(listener));
  }

 private:
  using Batcher = TrackQueue::Batcher;

  TrackQueue::Settings QueueSettings(const Core::Util::BatcherSettings& batches, const char* name,
                                     int events_per_uuid);
  std::shared_ptr<Common::JobStorage> MakeStorage(const char* name, int most_events);
  Batcher::RunJob Sending(TrackQueue& queue);
  TrackQueue& QueueOf(const TrackEvent& event) { return event.IsHighPriority ? _high : _normal; }

  template <class Call>
  Engine::Task<LogResult> LogWithPlayer(Call call, std::optional<Common::Pid> Call::* player);
  bool Accept(TrackEvent event);
  void AddPlayer(TrackEvent& event) const;
  void DropOldEvents(TrackQueue& queue);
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
  mutable std::mutex _mutex;  // for the limits
  BatchedTrackSettings _limits;

  std::atomic<bool> _is_disposed = false;
  /// Once the session has expired, the player no longer counts as signed in.
  std::atomic<bool> _is_session_expired = false;
  FloodWindow _queued;
  FloodWindow _sent;
  FloodWindow _sent_batches;

  Engine::SharedListeners<std::vector<Core::Util::CancelableJob<TrackEvent>>&> _before_send;
  Engine::SharedListeners<const DroppedEvent&> _dropped;
  Engine::SharedListeners<const std::vector<TrackEvent>&> _after_sent;
  Engine::SharedListeners<bool, bool> _batch_flush;
  Engine::Listeners<> _settings_changed;
  Engine::Listeners<const TrackEvent&> _loaded;
  Engine::Listeners<const TrackEvent&> _not_stored;

  Engine::Lifetime _storages;
  TrackQueue _normal;
  TrackQueue _high;
  Engine::Lifetime _listening;
};

}  // namespace Qorvel::Qdk::Services::Track
