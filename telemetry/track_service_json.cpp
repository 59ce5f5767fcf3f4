/*
 * Sends lists of events or calls in one request each and turns the answer into a result per entry.
 * Events and batched calls go through Send and share its body format, while the two multi forms
 * build a plain list and go through SendList. In each path the body stays open for the standard
 * properties, and Post closes it. Errors say whether a caller may try again; nothing is repeated
 * here.
 */
#include "telemetry/track_service_json.h"

#include <algorithm>

#include "core/json/json.h"
#include "telemetry/events/calls.h"

namespace Qorvel::Qdk::Services::Track {

using Common::ServiceClientResult;
using Core::Util::Fail;
using Core::Util::Result;
using Engine::Task;

namespace {

constexpr auto NoAnswer = "Failed to extract response";
constexpr auto PreconditionFailed = "Precondition failed";

bool AreValid(const std::vector<TrackEvent>& events) {
  // True for an empty list as well.
  return std::ranges::all_of(events, &TrackEvent::IsValid);
}

LogEventsError ErrorOf(const ServiceClientResult<std::string>& reply) {
  // The client decides from the reply whether another try makes sense.
  return reply.IsRetryable() ? LogEventsError::Retryable : LogEventsError::Refused;
}

LogEventsResult ReadReply(const std::vector<TrackEvent>& events, TrackBatchKind kind,
                          const ServiceClientResult<std::string>& reply) {
  if (!reply.IsSuccessful()) return Fail(ErrorOf(reply), NoAnswer, reply.ErrorInfo());
  // Reading throws on a body of another form. It is caught here, so callers only ever see a
  // result.
  try {
    return ReadBatchResults(events, reply.ResponseValue(), kind);
  } catch (const std::exception&) {
    // Such answers come from others, like a hotel's network that wants its guests to sign in. If it
    // was the service after all, it knows the events by their ids when they come again.
    const auto cause = Fail("Unexpected response.", {}, {}, std::current_exception());
    return Fail(LogEventsError::Retryable, NoAnswer, cause.Info);
  }
}

}  // namespace

Task<Result<TrackEventError>> TrackServiceJson::LogEvent(TrackEvent event) {
  // A list of one, so the first entry of a successful answer belongs to this event. If the whole
  // request failed, the error is a default one and the reason is in its cause.
  const LogEventsResult sent = co_await LogEvents({std::move(event)});
  if (!sent.IsSuccessful()) co_return Fail(TrackEventError(), {}, sent.ErrorInfo());
  if (const auto& error = sent.SuccessValue().front()) co_return Fail(*error);
  co_return Result<TrackEventError>::Success();
}

Task<LogEventsResult> TrackServiceJson::Send(const char* path, std::vector<TrackEvent> events,
                                             TrackBatchKind kind) {
  // One invalid event refuses the whole list before anything is sent. Trying again wouldn't help,
  // so it isn't retryable.
  if (!AreValid(events)) co_return Fail(LogEventsError::Refused, PreconditionFailed);
  Prepare(events, *_hooks);
  std::string body = R"({"batches":)" + WriteBatches(events);
  if (!_sender.Write(body)) {
    // It may be sent once somebody has signed in.
    co_return Fail(LogEventsError::Retryable,
                   "Failed to write standard properties to service request");
  }
  // The events are needed again after the wait, to match the answers to them. They were taken by
  // value, so they live as long as this coroutine.
  co_return ReadReply(events, kind, co_await Post(path, std::move(body)));
}

Task<TrackMultiResult> TrackServiceJson::LogMulti(std::vector<TrackEvent> calls) {
  if (!AreValid(calls)) co_return Fail(LogEventsError::Refused, PreconditionFailed);
  std::string records = R"("data":[)";
  for (const TrackEvent& call : calls) {
    // The list ends in '[' only before its first record, so commas come between records and none
    // at the start.
    if (records.back() != '[') records += ',';
    AppendRecord(records, call, false);
    // Reported one by one, because the calls may be of different types. This happens before
    // sending, so failed requests are included.
    _hooks->TrackCallsGenerated.Call(call.Name, 1);
  }
  co_return co_await SendList("track/logMulti", records + ']');
}

Task<TrackMultiResult> TrackServiceJson::LogMultiCount(std::vector<TrackEvent> counts) {
  if (!AreValid(counts)) co_return Fail(LogEventsError::Refused, PreconditionFailed);
  std::string records = R"("logs":[)";
  for (const TrackEvent& count : counts) {
    if (records.back() != '[') records += ',';
    records += '{' + count.Data + '}';
  }
  // All are of one type, so a single report carries their number: three counts are reported once,
  // with 3.
  _hooks->TrackCallsGenerated.Call(CountCall::TrackType, static_cast<int>(counts.size()));
  co_return co_await SendList("track/logMultiCount", records + ']');
}

Task<TrackMultiResult> TrackServiceJson::SendList(const char* path, std::string records) {
  // The records bring their own key, as in "logs":[...], so a brace in front is enough to start
  // the object.
  std::string body = '{' + std::move(records);
  if (!_sender.Write(body)) {
    // Unlike in Send, a missing session is final here, and the caller isn't told to try again.
    co_return Fail(LogEventsError::Refused, "serviceClient.Session must be set");
  }
  const auto reply = co_await Post(path, std::move(body));
  if (!reply.IsSuccessful()) co_return Fail(ErrorOf(reply), {}, reply.ErrorInfo());
  try {
    const auto answer = Core::JsonUtil::Json::Deserialize(reply.ResponseValue());
    const auto* flags = answer.As<Core::JsonUtil::JsonArray>();
    // Valid JSON that isn't a list, such as a single object, is refused.
    if (!flags) co_return Fail(LogEventsError::Refused, NoAnswer);
    std::vector<bool> taken;
    // An entry that can't be read as a bool counts as not taken.
    for (const auto& flag : *flags) taken.push_back(flag.To<bool>().value_or(false));
    co_return taken;
  } catch (const std::exception&) {
    // An answer that can't be parsed is refused too, whereas ReadReply calls it retryable.
    co_return Fail(LogEventsError::Refused, NoAnswer, {}, std::current_exception());
  }
}

}  // namespace Qorvel::Qdk::Services::Track
