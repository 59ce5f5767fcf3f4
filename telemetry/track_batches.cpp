/*
 * Writes events as the JSON of a batched request and matches the service's answer back to them.
 * Prepare fills in missing ids, WriteBatches groups the events by batch id, and ReadBatchResults
 * returns one entry for each event, so that a caller can pair them by position. The batch id and
 * the index within the batch tie these steps together, since the answer names a record by the two.
 * An answer of the wrong form throws as a whole, while an event that it doesn't mention counts as
 * free of errors.
 */
#include "telemetry/track_batches.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "core/dispatchers/time_util.h"
#include "core/json/record_json.h"
#include "core/text/json_escapes.h"
#include "telemetry/batch_id.h"

namespace Qorvel::Qdk::Services::Track {

using Core::Format;
using Core::ToText;
using Core::JsonUtil::AppendQuoted;

namespace {

struct RecordResult {
  // Optional, so that a missing index can be told from index 0.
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

struct BatchResult {
  std::optional<std::string> BatchUuid;
  int HttpCode = 0;
  int ErrorCode = 0;
  std::string ErrorMsg;
  std::vector<RecordResult> Records;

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
  /// Lists only the batches in which something went wrong.
  std::vector<BatchResult> Results;

  static void Members(auto& r, auto&& member) {
    member("batches", r.Batches);
    member("batchResults", r.Results);
  }
};

// With this code in a batch, its records are looked at one by one. With another, the code speaks
// for the whole batch.
constexpr int Taken = 200;
constexpr int FirstRefusal = 400;

/// Whether each result has an id, and no two have the same.
template <class Results, class Id>
bool AreTold(const Results& results, Id id) {
  // Holds the ids seen so far. The search through them is linear, which suits short lists. An
  // empty list of results passes.
  std::vector<std::remove_cvref_t<decltype(results.front().*id)>> ids;
  for (const auto& result : results) {
    if (!(result.*id) || std::ranges::find(ids, result.*id) != ids.end()) return false;
    ids.push_back(result.*id);
  }
  return true;
}

Answer ReadAnswer(const std::string& text, const char* request) {
  const auto answer = FromJson<Answer>(text);
  // Throws each time it is called, so the code after a check can rely on it, as with the
  // dereferences of the answer below.
  const auto fail = [&](const char* why) {
    throw std::runtime_error(Format("Unable to parse {0} response json. {1}", request, why));
  };
  if (!answer) fail("Null content");
  if (!answer->Batches) fail("'batches' is missing.");
  if (!AreTold(answer->Results, &BatchResult::BatchUuid)) {
    fail("Parsing 'batchResults[]' key failed.");
  }
  for (const BatchResult& batch : answer->Results) {
    // Records are checked just in the batches that were taken, because ErrorOf doesn't look into
    // those of the others.
    if (batch.HttpCode == Taken && !AreTold(batch.Records, &RecordResult::Index)) {
      fail("Parsing 'records[]' key failed.");
    }
  }
  return *answer;
}

// Finds the event's batch and then its record, and gives none when either isn't listed. ReadAnswer
// has made sure that ids don't repeat, so the first match is the only one.
std::optional<TrackEventError> ErrorOf(const TrackEvent& event, const Answer& answer,
                                       TrackBatchKind kind) {
  const auto batch = std::ranges::find(answer.Results, event.BatchUuid, &BatchResult::BatchUuid);
  if (batch == answer.Results.end()) return {};
  const bool are_calls = kind == TrackBatchKind::Calls;
  // A batch with code 302 is an error for calls but not for events. With 503 it is an error for
  // both.
  if (batch->HttpCode != Taken && (are_calls || batch->HttpCode >= FirstRefusal)) {
    return TrackEventError{batch->ErrorCode, batch->ErrorMsg};
  }
  if (batch->HttpCode != Taken) return {};
  const auto record = std::ranges::find(batch->Records, event.BatchIndex, &RecordResult::Index);
  if (record == batch->Records.end()) return {};
  // A listed record is an error in itself. With code 302 an event still counts as logged, but a
  // call doesn't.
  return TrackEventError{record->ErrorCode, record->ErrorMsg,
                         !are_calls && record->HttpCode < FirstRefusal};
}

}  // namespace

void Prepare(std::vector<TrackEvent>& events, const TrackHooks& hooks) {
  BatchId id;
  for (TrackEvent& event : events) {
    // An id without an index, or the reverse, isn't enough, and the event gets new ones. Events
    // that have both keep them and aren't counted again.
    if (!event.BatchUuid.empty() && event.BatchIndex >= 0) continue;
    id.GiveTo(event);
    if (event.IsCall()) hooks.TrackCallsGenerated.Call(event.Name, 1);
  }
}

// The event's data is the inside of a JSON object without its braces, such as "a":1. It goes in
// unescaped and mustn't be empty, as a comma follows it.
void AppendRecord(std::string& json, const TrackEvent& event, bool has_index) {
  json += '{';
  json += event.Data;
  json += R"(,"qtrackEvent":)";
  // An event "a.b" of version "1.0" becomes "a.b.1.0". A call goes by its name alone.
  AppendQuoted(json, event.IsCall() ? event.Name : event.Name + '.' + event.Version);
  if (has_index) json += R"(,"index":)" + ToText(event.BatchIndex);
  if (event.IsHeartbeat) {
    // Taken at the time of writing, so a heartbeat that is written again carries a later time.
    json += R"(,"phylum":)" + ToText(Core::Util::TimeUtil::CurrentTimestamp());
  }
  json += '}';
}

std::string WriteBatches(const std::vector<TrackEvent>& events) {
  // The keys are views into the events, so the events have to stay unchanged while this is in use.
  std::vector<std::pair<std::string_view, std::string>> batches;
  for (const auto& event : events) {
    auto batch = std::ranges::find(batches, event.BatchUuid, [](auto& one) { return one.first; });
    // Inserting at the end returns the place of the new batch, which stays right even if the
    // vector has moved. The ids u, v, u give u two records and v one.
    if (batch == batches.end()) batch = batches.insert(batch, {event.BatchUuid, {}});
    if (!batch->second.empty()) batch->second += ',';
    AppendRecord(batch->second, event, true);
  }
  std::string json = "[";
  for (const auto& [uuid, records] : batches) {
    // A size above 1 means that a batch already follows the bracket. No events at all give "[]".
    if (json.size() > 1) json += ',';
    json += R"({"batchUuid":)";
    AppendQuoted(json, uuid);
    json += R"(,"records":[)" + records + "]}";
  }
  return json + ']';
}

std::vector<std::optional<TrackEventError>> ReadBatchResults(const std::vector<TrackEvent>& events,
                                                             const std::string& answer,
                                                             TrackBatchKind kind) {
  const Answer read = ReadAnswer(answer, kind == TrackBatchKind::Calls ? "logBatch" : "logEvents");
  std::vector<std::optional<TrackEventError>> errors;
  for (const auto& event : events) errors.push_back(ErrorOf(event, read, kind));
  return errors;
}

}  // namespace Qorvel::Qdk::Services::Track
