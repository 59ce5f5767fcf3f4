/*
 * Asks the experiment service for variants and reports events to it. Both requests check the user,
 * build a JSON body on top of the same first members, send it and pass the answer through one
 * reader. That reader gives an error for the whole request, or a map with a separate result for
 * each experiment. The error texts it looks for are derived from the names of the enumerators.
 */
#include "services/experiments/kvq_service.h"

#include <algorithm>

#include "core/json/json.h"
#include "core/json/record.h"
#include "core/results/multi_preconditions.h"
#include "engine/runtime/plain_text.h"
#include "services/service_utils.h"
#include "services/services_preconditions.h"

namespace Qorvel::Qdk::Services::KVQ {

using Core::JsonUtil::JsonArray;
using Core::JsonUtil::JsonObject;
using Core::Util::Fail;
using Core::Util::Failure;
using Core::Util::Result;
using Engine::Task;
namespace ServiceUtils = Common::ServiceUtils;

namespace {

/// "PATH_NOT_FOUND" for `PathNotFound`.
std::string WireName(std::string_view name) {
  // Each capital but the first gets an underscore before it. That is why an enumerator is spelled
  // `Clientid` where the wire has CLIENTID: `ClientId` would become CLIENT_ID, and `ClientID` even
  // CLIENT_I_D.
  std::string text;
  for (const char letter : name) {
    if (letter >= 'A' && letter <= 'Z' && !text.empty()) text += '_';
    text += letter;
  }
  return Engine::InUpperCase(text);
}

/// All errors with their names on the wire. When several names fit a text, the first one counts.
template <class TError>
std::vector<std::pair<std::string, TError>> MakeErrorTexts() {
  std::vector<std::pair<std::string, TError>> texts;
  for (const TError error : Core::EnumValues<TError>) {
    // The list of values may hold numbers that belong to no enumerator. They have no name and
    // would otherwise add empty texts.
    if (const auto name = Core::EnumName(error); !name.empty()) {
      texts.emplace_back(WireName(name), error);
    }
  }
  return texts;
}
// One list for each error type, so that a code is looked up only among the errors of its own
// level.
template <class TError>
const auto ErrorTexts = MakeErrorTexts<TError>();

// The code has to match a whole name. For a code that isn't in the list, the message of the
// service is dropped: "NO_SUCH_CODE" gives `Unknown` with the fixed text below.
template <class TError>
Failure<TError> FailWith(const std::string& code, std::optional<std::string> message = {}) {
  const auto& texts = ErrorTexts<TError>;
  const auto known = std::ranges::find(texts, code, &std::pair<std::string, TError>::first);
  if (known != texts.end()) return Fail(known->second, std::move(message));
  return Fail(TError::Unknown, "Exception parsing error code.");
}
// For errors that come as an object. Both members are required, and a missing one throws.
template <class TError>
Failure<TError> FailWith(const JsonObject& error) {
  return FailWith<TError>(error.GetOrThrow<std::string>("code"),
                          error.GetOrThrow<std::string>("message"));
}

// An error counts before anything else in the element. Without one the variant is required, while
// the payload may be missing. Variables that aren't texts are left out: of {"on":"True","n":1}
// only "on" stays.
Result<KVQAssignment, AssignmentError> ParseAssignment(const JsonObject& element) {
  if (const auto* error = element.Find<JsonObject>("error"))
    return FailWith<AssignmentError>(*error);
  KVQAssignment assignment{.Variant = element.GetOrThrow<std::string>("variant"),
                           .Payload = element.Get<std::string>("eventPayload")};
  for (const auto& [name, value] : element.GetDictionary("variables")) {
    if (const auto* text = value.As<std::string>()) assignment.Variables[name] = *text;
  }
  return assignment;
}

// Unlike an assignment, a failed event has its error as a bare code, so a known error gets no
// message.
Result<LogEventError> ParseLoggedEvent(const JsonObject& element) {
  if (element.GetOrThrow<bool>("success")) return Result<LogEventError>::Success();
  return FailWith<LogEventError>(element.GetOrThrow<std::string>("error"));
}

/// What `parse` makes of each experiment in the answer.
template <class T>
Result<std::map<std::string, T>, KVQServiceError> ReadReply(
    const Common::ServiceClientResult<JsonObject>& reply, T (*parse)(const JsonObject& element)) {
  using Results = Result<std::map<std::string, T>, KVQServiceError>;
  // The texts and the two errors after them serve failures that are found before the body is read.
  // What the function below throws, for instance when "data" is missing, ends up as `Unknown`.
  return ServiceUtils::ExtractResponse<KVQServiceError>(
      reply, ErrorTexts<KVQServiceError>, KVQServiceError::Unknown,
      KVQServiceError::ImplementationError, [parse](const JsonObject& body) -> Results {
        // An answer with a good HTTP status can still say that the whole request has failed.
        if (const auto* error = body.Find<JsonObject>("error")) {
          return FailWith<KVQServiceError>(*error);
        }
        std::map<std::string, T> results;
        for (const auto& value : body.GetObjectOrThrow<JsonArray>("data")) {
          const auto* element = value.As<JsonObject>();
          // Elements that aren't objects are passed over, and the others still count.
          if (!element) continue;
          // When an experiment comes twice, the last element wins. A missing required member
          // throws out of the loop, so it fails the whole answer and not just this experiment.
          results.insert_or_assign(element->GetOrThrow<std::string>("experiment"), parse(*element));
        }
        return results;
      });
}

Core::ErrorHandling::PreconditionsResult CheckUser(const Common::ServiceClient& client,
                                                   const KVQOptions& options) {
  return Common::ServicesPreconditions::HasUserOrInternalAuth(client, options.User);
}

}  // namespace

// A user in the options goes before the one who is signed in. With neither, the text of a default
// `Qid` is sent. The members keep the order in which they are added, and the tests compare the
// body as text.
JsonObject KVQService::BeginBody(const KVQOptions& options) const {
  const auto session = _client->Session();
  const auto user = options.User ? *options.User : session ? session->Qid : Common::Qid();
  return {{"appId", _client->Settings().QorvelAppId},
          {"clientId", int{_device_info->ClientId()}},
          {"debug", false},
          {"qid", user.ToString()}};
}

// The parameters are taken by value because this is a coroutine: references could dangle once it
// is suspended. A failed check ends it with `InternalError` before anything is sent.
Task<AssignmentsResult> KVQService::Assignments(std::vector<std::string> experiments,
                                                std::optional<Attributes> attributes,
                                                KVQOptions options) const {
  if (const auto check = CheckUser(*_client, options); !check) {
    co_return Fail(KVQServiceError::InternalError, check.ErrorMessage);
  }
  JsonArray asked;
  for (const auto& name : experiments) {
    // Empty names aren't asked for: {"a", "", "b"} sends two entries.
    if (!name.empty()) asked.push_back(JsonObject{{"experiment", name}});
  }
  JsonObject body = BeginBody(options);
  body["assignments"] = std::move(asked);
  body["environment"] = TextOf(options.Environment);
  body["includeGamewideExperiments"] = options.IncludeGamewideExperiments;
  // Without attributes the member is still sent, as null. The address below is left out instead
  // when it is empty.
  body["attributes"] = attributes;
  if (!options.ClientIp.empty()) body["client-ip"] = options.ClientIp;
  co_return ReadReply(
      co_await _client->RequestJson(
          {.Uri = "optimize/v3/assignments", .Body = Core::JsonUtil::Json::Serialize(body)}),
      ParseAssignment);
}

// Takes the same path as `Assignments`, but `IncludeGamewideExperiments` has no effect here. The
// results are kept by experiment, so two events of one experiment share an entry, and the later
// element of the answer decides it.
Task<LogEventsResult> KVQService::LogEvents(std::vector<KVQEvent> events,
                                            KVQOptions options) const {
  if (const auto check = CheckUser(*_client, options); !check) {
    co_return Fail(KVQServiceError::InternalError, check.ErrorMessage);
  }
  JsonArray logged;
  for (const auto& event : events) {
    logged.push_back(JsonObject{{"experiment", event.Experiment},
                                {"type", TextOf(event.Type)},
                                {"eventPayload", event.Payload},
                                {"attributes", event.Attributes}});
  }
  JsonObject body = BeginBody(options);
  body["environment"] = TextOf(options.Environment);
  body["events"] = std::move(logged);
  if (!options.ClientIp.empty()) body["client-ip"] = options.ClientIp;
  co_return ReadReply(
      co_await _client->RequestJson(
          {.Uri = "optimize/v3/events", .Body = Core::JsonUtil::Json::Serialize(body)}),
      ParseLoggedEvent);
}

}  // namespace Qorvel::Qdk::Services::KVQ
