#include "telemetry/batched_track_service.h"

#include <algorithm>

#include "services/file_job_storage.h"
#include "services/preferences_job_storage.h"
#include "telemetry/track_job.h"

namespace Qorvel::Qdk::Services::Track {

using Core::Util::BatchRetryType;
using Core::Util::CancelableJob;
using Core::Util::Fail;
using Core::Util::JobDroppedCause;
using Engine::Task;
using enum TrackEventDroppedCause;

BatchedTrackService::BatchedTrackService(Parts parts, const TrackSettings& settings)
    : _parts(std::move(parts)),
      _settings(settings),
      _limits(settings.Batched),
      _normal(QueueSettings(_limits.NormalPriority, "trackCallsNormal", 100), Sending(_normal)),
      _high(QueueSettings(_limits.HighPriority, "trackCallsHigh", 50), Sending(_high)) {
  for (TrackQueue* queue : {&_normal, &_high}) {
    _listening += queue->Batches().OnBeforeBatch([this](auto& batch) {
      _before_send.Call(batch);
      ControlFlood(batch);
    });
    _listening +=
        queue->Batches().OnJobDropped([this](const auto& dropped) { TellOfDrop(dropped); });
  }
  _listening += _parts.Client->OnSessionExpired([this] { _is_session_expired = true; });
  _listening += _parts.Client->OnReady([this] { _is_session_expired = false; });
  _listening += _parts.HeartBeat->OnHeartBeat([this] { Beat(); });
}

void BatchedTrackService::Dispose() {
  if (_is_disposed.exchange(true)) return;
  _listening.Clear();
  for (TrackQueue* queue : {&_normal, &_high}) {
    queue->OnOldEventsRead([weak = weak_from_this(), main_thread = _parts.MainThread, queue] {
      main_thread->Invoke([weak, queue] {
        if (const auto self = weak.lock()) self->DropOldEvents(*queue);
      });
    });
  }
}

void BatchedTrackService::DropOldEvents(TrackQueue& queue) {
  for (const TrackEvent& event : queue.TakeOldEvents()) {
    _dropped.Call({event, ServiceDisposed,
                   Core::Format("Loaded a track {0} from disk, but when dispatched, service was "
                                "disposed.",
                                event.IsCall() ? "call" : "event")});
  }
}

TrackQueue::Settings BatchedTrackService::QueueSettings(const Core::Util::BatcherSettings& batches,
                                                        const char* name, int events_per_uuid) {
  return {.Storage = MakeStorage(name, batches.MaxQueuedJobs),
          .IsStorageForMainThread = _settings.Storage == TrackStorage::Preferences,
          .Batches = batches,
          .EventsPerUuid = events_per_uuid,
          .OnLoaded = [this](TrackEvent& event) {
            AddPlayer(event);
            _loaded.Call(event);
          }};
}

std::shared_ptr<Common::JobStorage> BatchedTrackService::MakeStorage(const char* name,
                                                                     int most_events) {
  if (_settings.Storage == TrackStorage::Preferences) {
    return std::make_shared<Common::PreferencesJobStorage>(
        _parts.Preferences, Core::Format("{0}PreferencesTrackStorage-", name));
  }
  if (_settings.StoragePath.empty()) return {};
  const auto storage = std::make_shared<Common::FileJobStorage>(
      _settings.StoragePath / name / "trackCalls", "TrackCalls", most_events);
  _storages += storage->OnInsufficientJobStorage([this](const std::string& job) {
    _parts.MainThread->Invoke(
        [weak = weak_from_this(), event = FromJob({job, Common::JobStorage::Nowhere})] {
          const auto self = weak.lock();
          if (self && event) self->_not_stored.Call(*event);
        });
  });
  return storage;
}

TrackQueue::Batcher::RunJob BatchedTrackService::Sending(TrackQueue& queue) {
  return [this, &queue](const auto& events, const auto& end) { Send(queue, events, end); };
}

LogResult BatchedTrackService::Log(TrackEvent event) {
  if (_is_disposed) return Fail(ServiceDisposed, "BatchedTrackService is disposed");
  if (!event.IsValid()) return Fail(PreconditionFailed, "Precondition failed");
  if (_parts.AppLoadIds->Current() && _settings.Storage == TrackStorage::Files) {
    Accept(std::move(event));
  } else {
    // The game and the device are described before the first event, and preferences are for the
    // main thread alone.
    _parts.MainThread->Invoke([weak = weak_from_this(), event = std::move(event)] {
      const auto self = weak.lock();
      if (!self) return;
      self->InitializeAppLoadId("CurrentAppLoadId", false);
      self->Accept(event);
    });
  }
  return {};
}

std::vector<LogResult> BatchedTrackService::LogBatch(std::vector<TrackEvent> calls) {
  std::vector<LogResult> results;
  for (TrackEvent& call : calls) results.push_back(Log(std::move(call)));
  return results;
}

std::vector<bool> BatchedTrackService::LogMulti(std::vector<TrackEvent> calls) {
  const auto results = LogBatch(std::move(calls));
  std::vector<bool> taken;
  for (const LogResult& result : results) taken.push_back(result.IsSuccessful());
  return taken;
}

LogResult BatchedTrackService::LogCount(std::string counter, std::int64_t value, Taxonomy taxonomy,
                                        std::string attribute) {
  return Log(CountCall{.Counter = std::move(counter),
                       .Value = value,
                       .Classes = std::move(taxonomy),
                       .Attribute = std::move(attribute)});
}

Task<LogResult> BatchedTrackService::LogMessage(MessageCall call) {
  return LogWithPlayer(std::move(call), &MessageCall::FromPlayerId);
}

Task<LogResult> BatchedTrackService::LogMessageClick(MessageClickCall call) {
  return LogWithPlayer(std::move(call), &MessageClickCall::TargetPlayerId);
}

template <class Call>
Task<LogResult> BatchedTrackService::LogWithPlayer(Call call,
                                                   std::optional<Common::Pid> Call::* player) {
  const auto self = shared_from_this();
  co_await _parts.Client->WaitForReady().Ended();
  if (!(call.*player)) call.*player = _parts.Client->PlayerId();
  if (!(call.*player)) co_return Fail(PreconditionFailed, "Precondition failed");
  co_return Log(call);
}

bool BatchedTrackService::Accept(TrackEvent event) {
  if (_is_disposed) return false;
  if (const auto id = _parts.AppLoadIds->Current()) {
    event.AddIfMissing("appLoadId", Core::ToText(*id));
  }
  TrackQueue& queue = QueueOf(event);
  queue.GiveId(event);
  if (event.IsCall()) _parts.Hooks->TrackCallsGenerated.Call(event.Name, 1);
  AddPlayer(event);
  const BatchedTrackSettings limits = Settings();
  if (_queued.Admit(1, limits.MaxCallsQueuedBeforeFlood, limits.FloodTime) == 0) {
    _dropped.Call({std::move(event), CallsQueuedMaxFloodControl, {}});
    return false;
  }
  queue.Add(std::move(event));
  return true;
}

void BatchedTrackService::AddPlayer(TrackEvent& event) const {
  if (_settings.Sender == StandardPropsStrategy::Draft4) return;
  if (const auto player = _parts.Client->PlayerId()) {
    event.AddIfMissing("playerId", player->ToString());
  }
}

AppLoadIds::Log BatchedTrackService::Accepting() {
  return [this](TrackEvent event) { return Accept(std::move(event)); };
}

BatchedTrackService::AppLoadIdOrNone BatchedTrackService::CurrentAppLoadId() {
  if (!InitializeAppLoadId("CurrentAppLoadId")) return {};
  return _parts.AppLoadIds->Current();
}

BatchedTrackService::AppLoadIdOrNone BatchedTrackService::InitializeAppLoadId(
    const std::string& action, bool is_analytics_triggered) {
  if (_is_disposed) return {};
  return _parts.AppLoadIds->Initialize(action, is_analytics_triggered, Accepting());
}

BatchedTrackService::AppLoadIdOrNone BatchedTrackService::RefreshAppLoadId(
    const std::string& action, bool is_analytics_triggered) {
  if (_is_disposed) return {};
  return _parts.AppLoadIds->Refresh(action, is_analytics_triggered, Accepting());
}

std::optional<std::string> BatchedTrackService::CurrentQid() const {
  const auto session = _parts.Client->Session();
  return session ? std::optional(session->Qid.ToString()) : std::nullopt;
}

std::optional<std::string> BatchedTrackService::CurrentPlayerId() const {
  const auto session = _parts.Client->Session();
  return session ? std::optional(session->PlayerId.ToString()) : std::nullopt;
}

BatchedTrackSettings BatchedTrackService::Settings() const {
  const std::scoped_lock lock(_mutex);
  return _limits;
}

bool BatchedTrackService::SetSettings(const BatchedTrackSettings& settings) {
  if (!settings.IsValid()) return false;
  const BatchedTrackSettings before = Settings();
  _normal.Batches().SetSettings(settings.NormalPriority);
  _high.Batches().SetSettings(settings.HighPriority);
  BatchedTrackSettings after = settings;
  after.NormalPriority = _normal.Batches().Settings();
  after.HighPriority = _high.Batches().Settings();
  {
    const std::scoped_lock lock(_mutex);
    _limits = after;
  }
  if (after != before) _settings_changed.Call();
  return true;
}

void BatchedTrackService::SendImmediately() {
  if (!CanSend()) return;
  _high.SendImmediately();
  _normal.SendImmediately();
}

void BatchedTrackService::PauseBatchers() {
  _normal.Batches().Pause();
  _high.Batches().Pause();
}

void BatchedTrackService::ResumeBatchers() {
  _normal.Batches().Resume();
  _high.Batches().Resume();
}

bool BatchedTrackService::CanSend() const {
  return !_is_disposed && _parts.NetStatus->IsOnline() && !_is_session_expired &&
         _parts.Client->HasUserAuth() &&
         (_parts.Client->PlayerId() || _settings.Sender == StandardPropsStrategy::Draft4);
}

void BatchedTrackService::Beat() {
  if (!CanSend()) return;
  _normal.Beat();
  _high.Beat();
}

void BatchedTrackService::ControlFlood(std::vector<CancelableJob<TrackEvent>>& batch) {
  const auto count =
      static_cast<int>(std::ranges::count(batch, false, &CancelableJob<TrackEvent>::IsCanceled));
  const BatchedTrackSettings limits = Settings();
  const bool is_admitted =
      _sent_batches.Admit(1, limits.MaxBatchesSentBeforeFlood, limits.FloodTime) == 1;
  int room = is_admitted ? _sent.Admit(count, limits.MaxCallsSentBeforeFlood, limits.FloodTime) : 0;
  const auto cause = is_admitted ? CallsSentMaxFloodControl : BatchesSentMaxFloodControl;
  for (auto& job : batch) {
    if (job.IsCanceled || room-- > 0) continue;
    job.IsCanceled = true;
    job.CancelReason = Core::ToText(cause);
  }
}

void BatchedTrackService::Send(TrackQueue& queue, const Batcher::Jobs& events,
                               const Batcher::Callback& end) {
  queue.BeginBatch();
  _parts.Sender->LogEvents(events).Then(
      [weak = weak_from_this(), &queue, events, end](const Task<LogEventsResult>& sent) {
        if (const auto self = weak.lock()) self->EndBatch(queue, events, end, sent);
      });
}

void BatchedTrackService::EndBatch(TrackQueue& queue, const Batcher::Jobs& events,
                                   const Batcher::Callback& end,
                                   const Task<LogEventsResult>& sent) {
  const bool is_delivered = sent.IsDone() && sent.Result().IsSuccessful();
  const bool is_refused =
      sent.IsDone() && !is_delivered && sent.Result().ErrorValue() == LogEventsError::Refused;
  const bool is_settled = is_delivered || (is_refused && !_is_session_expired);
  if (is_settled) {
    queue.Forget(events);
    end(BatchRetryType::None);
  } else {
    end(is_refused ? BatchRetryType::UncountedRetry : BatchRetryType::CountedRetry);
  }
  if (is_delivered) {
    _after_sent.Call(events);
  } else if (is_settled) {
    for (const TrackEvent& event : events) _dropped.Call({event, Refused, {}});
  }
  if (!_is_disposed) _batch_flush.Call(is_settled, &queue == &_high);
}

void BatchedTrackService::TellOfDrop(const Core::Util::JobDroppedEventArgs<TrackEvent>& dropped) {
  const auto cause = [&] {
    if (dropped.Cause == JobDroppedCause::QueueSizeExceeded) return QueueSizeExceeded;
    if (dropped.Cause == JobDroppedCause::MaxRetriesReached) return MaxRetriesReached;
    for (const auto flood : {CallsSentMaxFloodControl, BatchesSentMaxFloodControl}) {
      if (dropped.CancelReason == Core::ToText(flood)) return flood;
    }
    return Canceled;
  }();
  _dropped.Call({dropped.Job, cause, cause == Canceled ? dropped.CancelReason : std::nullopt});
}

}  // namespace Qorvel::Qdk::Services::Track
