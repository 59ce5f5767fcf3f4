#include "telemetry/track_service_json.h"

#include <algorithm>
#include <utility>

#include "core/dispatchers/time_util.h"
#include "core/json/record_json.h"
#include "core/text/json_escapes.h"

namespace Qorvel::Qdk::Services::Track {

using Common::ServiceClientResult;
using Core::ToText;
using Core::JsonUtil::AppendQuoted;
using Core::Util::Fail;
using Engine::Task;

namespace {

struct RecordAnswer {
  std::optional<int> Index;
  int HttpCode = 0;
  int ErrorCode = 0;
  std::string ErrorMsg;

  static void Members(auto& r, auto&& member) {
    member("index", r.Index);
    member("httpCode", r.HttpCode);
    member("errorCode", r.ErrorCode);
    member("errorMsg", r.ErrorMsg);
  }
};

struct BatchAnswer {
  std::optional<std::string> BatchUuid;
  int HttpCode = 0;
  int ErrorCode = 0;
  std::string ErrorMsg;
  std::vector<RecordAnswer> Records;

  static void Members(auto& r, auto&& member) {
    member("batchUuid", r.BatchUuid);
    member("httpCode", r.HttpCode);
    member("errorCode", r.ErrorCode);
    member("errorMsg", r.ErrorMsg);
    member("records", r.Records);
  }
};

struct Answer {
  std::optional<int> Batches;
  /// Only of batches in which something went wrong.
  std::vector<BatchAnswer> Results;

  static void Members(auto& r, auto&& member) {
    member("batches", r.Batches);
    member("batchResults", r.Results);
  }
};

constexpr bool IsRefused(int http_code) {
  return http_code >= 400;
}

std::optional<TrackEventError> ErrorOf(const TrackEvent& event, const Answer& answer) {
  const auto batch = std::ranges::find(answer.Results, event.BatchUuid, &BatchAnswer::BatchUuid);
  if (batch == answer.Results.end()) return {};
  if (IsRefused(batch->HttpCode)) return TrackEventError{batch->ErrorCode, batch->ErrorMsg};
  if (batch->HttpCode != 200) return {};
  const auto record = std::ranges::find(batch->Records, event.BatchIndex, &RecordAnswer::Index);
  if (record == batch->Records.end()) return {};
  return TrackEventError{record->ErrorCode, record->ErrorMsg, !IsRefused(record->HttpCode)};
}

LogEventsResult ReadAnswer(const std::vector<TrackEvent>& events,
                           const ServiceClientResult<std::string>& reply) {
  if (!reply.IsSuccessful()) {
    return Fail(reply.IsRetryable() ? LogEventsError::Retryable : LogEventsError::Refused, {},
                reply.ErrorInfo());
  }
  try {
    const auto answer = FromJson<Answer>(reply.ResponseValue());
    if (!answer || !answer->Batches) return Fail(LogEventsError::Refused, "Unexpected response.");
    std::vector<std::optional<TrackEventError>> errors;
    for (const auto& event : events) errors.push_back(ErrorOf(event, *answer));
    return errors;
  } catch (const std::exception&) {
    return Fail(LogEventsError::Refused, "Unexpected response.", {}, std::current_exception());
  }
}

void AppendRecord(std::string& json, const TrackEvent& event) {
  json += '{';
  json += event.Data;
  json += R"(,"qtrackEvent":)";
  AppendQuoted(json, event.IsCall() ? event.Name : event.Name + '.' + event.Version);
  json += R"(,"index":)" + ToText(event.BatchIndex);
  if (event.IsHeartbeat) {
    json += R"(,"phylum":)" + ToText(Core::Util::TimeUtil::CurrentTimestamp());
  }
  json += '}';
}

/// The records of each batch, in the order in which the batches began.
std::string WriteBatches(const std::vector<TrackEvent>& events) {
  std::vector<std::pair<std::string_view, std::string>> batches;
  for (const auto& event : events) {
    auto batch = std::ranges::find(batches, event.BatchUuid, [](auto& one) { return one.first; });
    if (batch == batches.end()) batch = batches.insert(batch, {event.BatchUuid, {}});
    if (!batch->second.empty()) batch->second += ',';
    AppendRecord(batch->second, event);
  }
  std::string json = "[";
  for (const auto& [uuid, records] : batches) {
    if (json.size() > 1) json += ',';
    json += R"({"batchUuid":)";
    AppendQuoted(json, uuid);
    json += R"(,"records":[)" + records + "]}";
  }
  return json + ']';
}

}  // namespace

Task<LogEventsResult> TrackServiceJson::LogEvents(std::vector<TrackEvent> events) {
  const auto player = _client->PlayerId();
  if (!player) co_return Fail(LogEventsError::Retryable, "Nobody is signed in.");
  std::string body = R"({"batches":)" + WriteBatches(events);
  const auto add = [&body](const char* key, const std::string& value) {
    body += Core::Format(R"(,"{0}":"{1}")", key, value);
  };
  add("overrideSnid", ToText(Core::Util::Snid::Qorvel.Value()));
  add("playerId", player->ToString());
  add("clientId", ToText(int{_device_info->ClientId()}));
  if (const auto id = _app_load_ids->Current()) add("appLoadId", ToText(*id));
  body += '}';
  co_return ReadAnswer(
      events,
      co_await _client->RequestString(
          {.Method = Core::Net::WebMethod::Post, .Uri = "track/events", .Body = std::move(body)}));
}

}  // namespace Qorvel::Qdk::Services::Track
