#include "telemetry/batched_track_service.h"

#include <algorithm>

#include "services/file_job_storage.h"

namespace Qorvel::Qdk::Services::Track {

using Core::Util::BatchRetryType;
using Core::Util::CancelableJob;
using Core::Util::JobDroppedCause;
using Engine::Task;
using enum TrackEventDroppedCause;

BatchedTrackService::BatchedTrackService(Parts parts, const TrackSettings& settings)
    : _parts(std::move(parts)),
      _settings(settings),
      _normal(QueueSettings(settings.NormalPriority, "trackCallsNormal", 100), Sending(_normal)),
      _high(QueueSettings(settings.HighPriority, "trackCallsHigh", 50), Sending(_high)) {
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
  _is_disposed = true;
  _listening.Clear();
}

TrackQueue::Settings BatchedTrackService::QueueSettings(const Core::Util::BatcherSettings& batches,
                                                        const char* folder, int events_per_uuid) {
  TrackQueue::Settings queue{.Batches = batches,
                             .EventsPerUuid = events_per_uuid,
                             .OnLoaded = [this](TrackEvent& event) { AddPlayer(event); }};
  if (!_settings.StoragePath.empty()) {
    queue.Storage = std::make_shared<Common::FileJobStorage>(
        _settings.StoragePath / folder / "trackCalls", "TrackCalls", batches.MaxQueuedJobs);
  }
  return queue;
}

TrackQueue::Batcher::RunJob BatchedTrackService::Sending(TrackQueue& queue) {
  return [this, &queue](const auto& events, const auto& end) { Send(queue, events, end); };
}

bool BatchedTrackService::Log(TrackEvent event) {
  if (!event.IsValid() || _is_disposed) return false;
  if (_parts.AppLoadIds->Current()) {
    Accept(std::move(event));
  } else {
    // The first event: the game and the device are described before it.
    _parts.MainThread->Invoke([weak = weak_from_this(), event = std::move(event)] {
      const auto self = weak.lock();
      if (!self) return;
      self->InitializeAppLoadId("CurrentAppLoadId", false);
      self->Accept(event);
    });
  }
  return true;
}

bool BatchedTrackService::LogCount(std::string counter, std::int64_t value, Taxonomy taxonomy,
                                   std::string attribute) {
  return Log(CountCall{.Counter = std::move(counter),
                       .Value = value,
                       .Classes = std::move(taxonomy),
                       .Attribute = std::move(attribute)});
}

Task<bool> BatchedTrackService::LogMessage(MessageCall call) {
  return LogWithPlayer(std::move(call), &MessageCall::FromPlayerId);
}

Task<bool> BatchedTrackService::LogMessageClick(MessageClickCall call) {
  return LogWithPlayer(std::move(call), &MessageClickCall::TargetPlayerId);
}

template <class Call>
Task<bool> BatchedTrackService::LogWithPlayer(Call call,
                                              std::optional<Common::Pid> Call::* player) {
  const auto self = shared_from_this();
  co_await _parts.Client->WaitForReady().Ended();
  if (!(call.*player)) call.*player = _parts.Client->PlayerId();
  if (!(call.*player)) co_return false;
  co_return Log(call);
}

void BatchedTrackService::Accept(TrackEvent event) {
  if (const auto id = _parts.AppLoadIds->Current()) {
    event.AddIfMissing("appLoadId", Core::ToText(*id));
  }
  if (event.IsCall()) _parts.Hooks->TrackCallsGenerated.SafeInvoke(event.Name, 1);
  AddPlayer(event);
  if (_queued.Admit(1, _settings.MaxCallsQueuedBeforeFlood, _settings.FloodTime) == 0) {
    return _dropped.Call({std::move(event), CallsQueuedMaxFloodControl, {}});
  }
  QueueOf(event).Add(std::move(event));
}

void BatchedTrackService::AddPlayer(TrackEvent& event) const {
  if (const auto player = _parts.Client->PlayerId()) {
    event.AddIfMissing("playerId", player->ToString());
  }
}

AppLoadIds::Log BatchedTrackService::Accepting() {
  return [this](TrackEvent event) { Accept(std::move(event)); };
}

std::int64_t BatchedTrackService::CurrentAppLoadId() {
  InitializeAppLoadId("CurrentAppLoadId", false);
  return *_parts.AppLoadIds->Current();
}

std::int64_t BatchedTrackService::InitializeAppLoadId(const std::string& action,
                                                      bool is_analytics_triggered) {
  return _parts.AppLoadIds->Initialize(action, is_analytics_triggered, Accepting());
}

std::int64_t BatchedTrackService::RefreshAppLoadId(const std::string& action,
                                                   bool is_analytics_triggered) {
  return _parts.AppLoadIds->Refresh(action, is_analytics_triggered, Accepting());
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
  return _parts.NetStatus->IsOnline() && !_is_session_expired && _parts.Client->HasUserAuth() &&
         _parts.Client->PlayerId();
}

void BatchedTrackService::Beat() {
  if (!CanSend()) return;
  _normal.Beat();
  _high.Beat();
}

void BatchedTrackService::ControlFlood(std::vector<CancelableJob<TrackEvent>>& batch) {
  const auto count =
      static_cast<int>(std::ranges::count(batch, false, &CancelableJob<TrackEvent>::IsCanceled));
  if (count == 0) return;
  const bool is_admitted =
      _sent_batches.Admit(1, _settings.MaxBatchesSentBeforeFlood, _settings.FloodTime) == 1;
  int room =
      is_admitted ? _sent.Admit(count, _settings.MaxCallsSentBeforeFlood, _settings.FloodTime) : 0;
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
  if (is_refused && _is_session_expired) {
    end(BatchRetryType::UncountedRetry);
  } else if (is_delivered || is_refused) {
    queue.Forget(events);
    end(BatchRetryType::None);
  } else {
    end(BatchRetryType::CountedRetry);
  }
  if (is_delivered) _after_sent.Call(events);
  _batch_flush.Call(is_delivered, &queue == &_high);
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
