#pragma once

#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/results/result.h"
#include "telemetry/standard_props.h"
#include "telemetry/track_batches.h"

namespace Qorvel::Qdk::Services::Track {

/// Whether the same events may be accepted a little later.
enum class LogEventsError { Refused, Retryable };

/// The errors of the events, in their order, or why all of them failed.
using LogEventsResult =
    Core::Util::Result<std::vector<std::optional<TrackEventError>>, LogEventsError>;
/// Whether the service has taken each of the calls, in their order.
using TrackMultiResult = Core::Util::Result<std::vector<bool>, LogEventsError>;

/// Sends telemetry at once, and only once. Everybody else calls the `BatchedTrackService`.
class TrackServiceJson {
 public:
  TrackServiceJson(std::shared_ptr<Common::ServiceClient> client, StandardProps sender,
                   std::shared_ptr<TrackHooks> hooks)
      : _client(std::move(client)), _sender(std::move(sender)), _hooks(std::move(hooks)) {}

  // A player has to be signed in.

  Engine::Task<LogEventsResult> LogEvents(std::vector<TrackEvent> events) {
    return Send("track/events", std::move(events), TrackBatchKind::Events);
  }
  Engine::Task<Core::Util::Result<TrackEventError>> LogEvent(TrackEvent event);

  // The same for calls alone, in three forms.
  Engine::Task<LogEventsResult> LogBatch(std::vector<TrackEvent> calls) {
    return Send("track/logBatch", std::move(calls), TrackBatchKind::Calls);
  }
  Engine::Task<TrackMultiResult> LogMulti(std::vector<TrackEvent> calls);
  /// For `CountCall`s.
  Engine::Task<TrackMultiResult> LogMultiCount(std::vector<TrackEvent> counts);

 private:
  Engine::Task<LogEventsResult> Send(const char* path, std::vector<TrackEvent> events,
                                     TrackBatchKind kind);
  /// `records` is a list with its key.
  Engine::Task<TrackMultiResult> SendList(const char* path, std::string records);
  /// The closing brace of `body` is added here.
  Common::ServiceReply<std::string> Post(const char* path, std::string body) {
    return _client->RequestString(
        {.Method = Core::Net::WebMethod::Post, .Uri = path, .Body = std::move(body) + '}'});
  }

  const std::shared_ptr<Common::ServiceClient> _client;
  const StandardProps _sender;
  const std::shared_ptr<TrackHooks> _hooks;
};

}  // namespace Qorvel::Qdk::Services::Track
