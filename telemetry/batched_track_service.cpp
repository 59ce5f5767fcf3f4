#include "telemetry/batched_track_service.h"

#include "core/values/guid.h"

namespace Qorvel::Qdk::Services::Track {

using Core::Util::BatchRetryType;
using Engine::Task;

namespace {

constexpr int EventsPerBatchUuid = 100;

constexpr Core::Util::BatcherSettings Settings{.MaxQueuedJobs = 10000,
                                               .MaxConcurrentBatches = 1,
                                               .MaxBatchSize = 1000,
                                               .IntervalTimeSpan = Engine::Seconds{5},
                                               .MaxRetries = 5,
                                               .ResetTimerOnNewBatch = true};

}  // namespace

BatchedTrackService::BatchedTrackService(std::shared_ptr<TrackServiceJson> sender,
                                         std::shared_ptr<Common::ServiceClient> client,
                                         std::shared_ptr<Core::Net::NetStatus> net_status,
                                         const std::shared_ptr<Core::Util::IHeartBeat>& heart_beat)
    : _sender(std::move(sender)),
      _client(std::move(client)),
      _net_status(std::move(net_status)),
      _batcher(
          _sending, [this](const auto& events, const auto& end) { Send(events, end); }, Settings),
      _beats(heart_beat->OnHeartBeat([this] {
        if (CanSend()) _sending->Pump();
      })) {}

bool BatchedTrackService::Log(TrackEvent event) {
  if (!event.IsValid()) return false;
  const auto session = _client->Session();
  if (session && session->HasPlayerId() && !event.Has("playerId")) {
    event.Add("playerId", session->PlayerId.ToString());
  }
  {
    const std::scoped_lock lock(_mutex);
    if (_batch_uuid.empty() || _next_index == EventsPerBatchUuid) {
      _batch_uuid = Core::Util::NewGuid();
      _next_index = 0;
    }
    event.BatchUuid = _batch_uuid;
    event.BatchIndex = _next_index++;
  }
  _batcher.Add(std::move(event));
  return true;
}

bool BatchedTrackService::LogCount(std::string counter, std::int64_t value, Taxonomy taxonomy,
                                   std::string attribute) {
  return Log(CountCall{.Counter = std::move(counter),
                       .Value = value,
                       .Classes = std::move(taxonomy),
                       .Attribute = std::move(attribute)});
}

void BatchedTrackService::SendImmediately() {
  if (CanSend()) _batcher.SendBatchImmediately();
}

bool BatchedTrackService::CanSend() const {
  if (!_net_status->IsOnline() || !_client->HasUserAuth()) return false;
  const auto session = _client->Session();
  return session && session->HasPlayerId();
}

void BatchedTrackService::Send(Batcher::Jobs events, const Batcher::Callback& end) {
  _sender->LogEvents(std::move(events)).Then([end](const Task<LogEventsResult>& sent) {
    const bool is_retryable =
        !sent.IsDone() ||
        (!sent.Result().IsSuccessful() && sent.Result().ErrorValue() == LogEventsError::Retryable);
    end(is_retryable ? BatchRetryType::CountedRetry : BatchRetryType::None);
  });
}

}  // namespace Qorvel::Qdk::Services::Track
