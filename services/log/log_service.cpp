/*
 * Turns log entries and metrics into requests to the log service and reads the replies into
 * results. Each logging call first refuses if the log is disposed, then either puts its items
 * aside while nobody is signed in or builds a request and hands it to Send. When the client
 * reports that it is ready, SendHeldBack passes the waiting items through the batch calls, and the
 * listeners hear the outcome. Single items and batches have separate senders, because success and
 * errors are read differently for them.
 */
#include "services/log/log_service.h"

#include <algorithm>

#include "core/json/json.h"
#include "core/results/multi_preconditions.h"
#include "core/tasks/q_task_extensions.h"
#include "services/log/stored_log.h"

namespace Qorvel::Qdk::Services::Log {

using Common::ServiceClient;
using Common::ServiceRequest;
using Core::Format;
using Core::ErrorHandling::MultiPreconditions;
using Core::JsonUtil::JsonArray;
using Core::JsonUtil::JsonObject;
using Core::Util::Fail;
using Engine::Task;

namespace {

// Entries and metrics have a list each, and the limit holds for each list by itself.
constexpr std::size_t MostHeldBack = 256;

std::string FormatError(const JsonObject& error) {
  return Format("Error: [ Category = {0}, Code = {1}, Details = {2}, Message = {3} ]",
                error.GetString("category", "<none>"), error.GetInt("code"),
                error.GetString("details", "<none>"), error.GetString("message", "<none>"));
}

LogResult ReadResult(const JsonObject& element) {
  if (element.GetOrThrow<int>("status_code") == 0) return LogResult::Success();
  // The error may be an object or a plain text. If there is no object with fields, it is read as a
  // text.
  const JsonObject& error = element.GetDictionary("error_data");
  return Fail(error.IsEmpty() ? element.GetString("error_data") : FormatError(error));
}

/// What the service has answered, if that is an object.
std::optional<JsonObject> ReadReply(const Common::ServiceClientResult<JsonObject>& reply) {
  // There may be no response at all, for example when no connection was made.
  if (!reply.Response()) return {};
  const auto body = Core::JsonUtil::Json::Deserialize(reply.Response()->Bytes());
  const auto* object = body.As<JsonObject>();
  return object ? std::optional(*object) : std::nullopt;
}

// The client and the request are taken by value, so the coroutine keeps them alive while it waits.
// Success of the request is enough here, and the body of a successful reply is not examined.
Task<LogResult> SendOne(std::shared_ptr<ServiceClient> client, ServiceRequest request) {
  const auto reply = co_await client->RequestJson(std::move(request));
  if (reply.IsSuccessful()) co_return LogResult::Success();
  const auto answer = ReadReply(reply);
  co_return Fail(answer ? FormatError(answer->GetDictionary("error_data")) : "Internal error.", {},
                 reply.ErrorInfo());
}

Task<LogBatchResult> SendAll(std::shared_ptr<ServiceClient> client, ServiceRequest request) {
  const auto reply = co_await client->RequestJson(std::move(request));
  if (!reply.IsSuccessful()) {
    const auto answer = ReadReply(reply);
    // The error's fields are read from the top of the answer here, while SendOne looks for them
    // under "error_data".
    co_return Fail(answer ? FormatError(*answer) : "Internal error occurred.", {},
                   reply.ErrorInfo());
  }
  // A successful reply can still lack the expected list. That throws, and the whole batch then
  // fails, without the results that were read up to that point.
  try {
    std::vector<LogResult> results;
    for (const auto& element : reply.ResponseValue().GetListOrThrow<JsonObject>("data")) {
      results.push_back(ReadResult(element));
    }
    co_return results;
  } catch (const std::runtime_error& error) {
    co_return Fail("Internal error.", error.what());
  }
}

/// Adds the items, unless there are too many.
template <class T>
LogBatchResult Append(std::vector<T>& held, const std::vector<T>& items, const char* error) {
  // It is all or nothing. With 250 items held, 7 more are refused together, while 6 more fill the
  // 256 places exactly.
  if (held.size() + items.size() > MostHeldBack) return Fail(error);
  std::ranges::copy(items, std::back_inserter(held));
  // Success means here that the item is held, not that it has been sent.
  return std::vector<LogResult>(items.size(), LogResult::Success());
}

/// The result of a batch with one item.
LogResult ToSingle(const LogBatchResult& batch) {
  // The single result needs no look, because HoldBack gives only successes when it succeeds as a
  // whole.
  if (batch.IsSuccessful()) return LogResult::Success();
  return batch.PassOn();
}

}  // namespace

// The handle is the last member of the class, so the lists that the callback uses exist before it
// is registered. The callback is registered through _client, as the parameter has been moved from
// by then.
LogService::LogService(std::shared_ptr<ServiceClient> client,
                       std::shared_ptr<Core::Platform::DeviceInfoBase> device_info,
                       std::shared_ptr<Common::JobStorage> storage)
    : _client(std::move(client)),
      _device_info(std::move(device_info)),
      _storage(std::move(storage)),
      _on_ready(_client->OnReady([this] { SendHeldBack(); })) {}

void LogService::Dispose() {
  LogServiceBase::Dispose();
  // Without this, a later sign-in would still send what is held back.
  _on_ready.End();
}

template <class TResult>
Task<TResult> LogService::Send(Sender<TResult>* send, const char* method, ServiceRequest request) {
  // The caller's task is made before the request is sent, so that the listeners can be given it
  // while it is still open. The callback holds a copy of the source and completes it when the
  // reply is there.
  const Engine::TaskCompletionSource<TResult> outcome;
  RaiseBegin({outcome.Task(), method});
  send(_client, std::move(request)).Then([outcome](const Task<TResult>& sent) {
    Core::Tasks::QTaskExtensions::MarshalResults(outcome, sent);
  });
  return outcome.Task();
}

Task<LogResult> LogService::Log(LogEntry entry) {
  MultiPreconditions checks;
  checks.False(IsDisposed(), "disposed");
  checks.NotNullOrEmpty(entry.Level, "!string.IsNullOrEmpty(level)");
  checks.False(entry.Entry.IsEmpty(), "entry.Count > 0");
  // Invalid entries are refused before the hold-back, so they take up no place in the list.
  if (!checks.IsSuccessful()) return Task<LogResult>::Done(Fail(checks.ErrorMessage()));
  if (HoldsBack()) return Task<LogResult>::Done(ToSingle(HoldBack(std::vector{std::move(entry)})));
  return Send(SendOne, "LogService.Log(level, entry)",
              {.Uri = EntryPath("level/" + entry.Level),
               .Body = Core::JsonUtil::Json::Serialize(entry.Entry)});
}

Task<LogBatchResult> LogService::Log(std::vector<LogEntry> entries, JsonObject modifiers) {
  if (IsDisposed()) return Task<LogBatchResult>::Done(Fail("disposed"));
  // An empty list succeeds without a request, but a disposed log refuses even that.
  if (entries.empty()) return Task<LogBatchResult>::Done(std::vector<LogResult>());
  if (HoldsBack()) return Task<LogBatchResult>::Done(HoldBack(entries));
  JsonArray data;
  for (auto& entry : entries) {
    // One request may carry entries of several levels, so each entry has to name its own. A single
    // entry has its level in the path instead.
    entry.Entry["level"] = entry.Level;
    data.push_back(std::move(entry.Entry));
  }
  JsonObject body{{"data", std::move(data)}};
  if (!modifiers.IsEmpty()) body["modifiers"] = std::move(modifiers);
  return Send(SendAll, "LogService.Log(entries)",
              {.Uri = EntryPath("levels"), .Body = Core::JsonUtil::Json::Serialize(body)});
}

Task<LogResult> LogService::LogPerformance(PerformanceMetric metric) {
  if (IsDisposed()) return Task<LogResult>::Done(Fail("disposed"));
  if (HoldsBack()) return Task<LogResult>::Done(ToSingle(HoldBack(std::vector{std::move(metric)})));
  return Send(SendOne, "LogService.LogPerformance(metric)",
              {.Uri = MetricPath("metric/" + metric.Metric),
               .Body = Core::JsonUtil::Json::Serialize(metric.Values)});
}

Task<LogBatchResult> LogService::LogPerformance(std::vector<PerformanceMetric> metrics) {
  if (IsDisposed()) return Task<LogBatchResult>::Done(Fail("disposed"));
  if (metrics.empty()) return Task<LogBatchResult>::Done(std::vector<LogResult>());
  if (HoldsBack()) return Task<LogBatchResult>::Done(HoldBack(metrics));
  JsonArray data;
  for (auto& [name, values] : metrics) {
    // The metrics were taken by value, so they can be changed and moved from here without touching
    // the caller's.
    values["metric"] = name;
    data.push_back(std::move(values));
  }
  return Send(SendAll, "LogService.LogPerformance(metrics)",
              {.Uri = MetricPath("metrics"),
               .Body = Core::JsonUtil::Json::Serialize(JsonObject{{"data", data}})});
}

LogBatchResult LogService::HoldBack(const std::vector<LogEntry>& entries) {
  // New entries start at this index. With 10 held and 3 added, the loop stores 10, 11 and 12. If
  // Append refuses, the size is unchanged and nothing is stored.
  const std::size_t held = _entries.size();
  auto result = Append(_entries, entries, "Too many log entries are queued");
  for (std::size_t i = held; i < _entries.size(); ++i) StoredLog::Store(_entries[i], _storage);
  return result;
}

// Metrics are held in memory only, so they are lost if the program ends before the sign-in.
LogBatchResult LogService::HoldBack(const std::vector<PerformanceMetric>& metrics) {
  return Append(_metrics, metrics, "Too many performance metrics are queued");
}

void LogService::SendHeldBack() {
  // Holds the listeners and not this object, since the reply may come after the log has gone.
  const auto tell = [results = _queued_results](const Task<LogBatchResult>& sent) {
    if (sent.IsDone()) results.Call(sent.Result());
  };
  if (!_entries.empty()) {
    if (_storage) _storage->BeginBatch();
    // The list is emptied before the call, so the same entries cannot be sent twice. Log moves out
    // of its own copy, and this one stays whole for the removal from the storage after the reply.
    const auto entries = std::exchange(_entries, {});
    Log(entries, {}).Then([entries, tell](const Task<LogBatchResult>& sent) {
      StoredLog::RemoveArrived(entries, sent);
      tell(sent);
    });
  }
  if (!_metrics.empty()) LogPerformance(std::exchange(_metrics, {})).Then(tell);
}

std::string LogService::EntryPath(const std::string& end) const {
  return Format("log/v1/app/{0}/{1}", _client->Settings().QorvelAppId, end);
}

std::string LogService::MetricPath(const std::string& end) const {
  // Without a session, which is possible when the queues are disabled, the path has 0 in this
  // place. With a session it may read "log/v1/app/5000001/perf/sn/47/client/3/metrics".
  const auto session = _client->Session();
  return EntryPath(Format("perf/sn/{0}/client/{1}/{2}", session ? session->Snid.Value() : 0,
                          int{_device_info->ClientId()}, end));
}

}  // namespace Qorvel::Qdk::Services::Log
