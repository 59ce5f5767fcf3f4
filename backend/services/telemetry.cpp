/*
 * Checks uploaded batches of game events and answers which ones were refused, and later picks the
 * distinct events out of such uploads. Both ways read a body into Batches and ask IsComplete and
 * IndexOf about each event. Take keeps nothing itself, so EventsIn starts from the raw bodies
 * again and has to repeat the checks.
 */
#include "backend/services/telemetry.h"

#include <set>
#include <utility>

#include "core/json/json.h"
#include "core/logging/secrets.h"
#include "engine/runtime/console.h"

namespace Glintara::Servers {

using Qorvel::Core::JsonUtil::JsonValue;
using Qorvel::Core::JsonUtil::Json::Serialize;
using Qorvel::Core::Net::MaskSecrets;

namespace {

struct Batch {
  std::string Uuid;
  std::vector<JsonValue> Records;

  static void Members(auto& r, auto&& member) {
    member("batchUuid", r.Uuid);
    member("records", r.Records);
  }
};

struct Batches {
  std::vector<Batch> All;

  static void Members(auto& r, auto&& member) { member("batches", r.All); }
};

// Only written, never read: apart from the index its members are constants.
struct RefusedRecord {
  int Index = 0;

  static void Members(auto& r, auto&& member) {
    member("index", r.Index);
    member("httpCode", 400);
    member("errorCode", 1);
    member("errorMsg", "The event has no name.");
  }
};

struct BatchResult {
  std::string Uuid;
  std::vector<RefusedRecord> Refused{};

  static void Members(auto& r, auto&& member) {
    member("batchUuid", r.Uuid);
    member("httpCode", 200);
    member("records", r.Refused);
  }
};

struct Answer {
  std::size_t Batches;
  std::vector<BatchResult> Results{};

  static void Members(auto& r, auto&& member) {
    member("batches", static_cast<int>(r.Batches));
    member("batchResults", r.Results);
  }
};

bool IsComplete(const Telemetry::Event& event) {
  return !event.GetString("qtrackEvent").empty();
}

// Events without an index all get -1, so EventsIn keeps just one of them per batch.
int IndexOf(const Telemetry::Event& event) {
  return event.GetInt("index", -1);
}

}  // namespace

Engine::HttpResponse Telemetry::Take(const WebCall& call) {
  const auto batches = call.Body<Batches>();
  if (!batches) return Json(400, "{}");
  Answer answer{.Batches = batches->All.size()};
  for (const Batch& batch : batches->All) {
    BatchResult result{.Uuid = batch.Uuid};
    for (const JsonValue& record : batch.Records) {
      // A single record that isn't an object refuses the whole request, even when earlier ones
      // were fine and are already logged.
      const Event* event = record.As<Event>();
      if (!event) return Json(400, "{}");
      Engine::Console::Log("Event " + MaskSecrets(Serialize(record)));
      if (!IsComplete(*event)) result.Refused.push_back({IndexOf(*event)});
    }
    // Batches without refusals are only counted: three batches with one nameless event give
    // "batches":3 and a single result.
    if (!result.Refused.empty()) answer.Results.push_back(std::move(result));
  }
  return Json(200, answer);
}

std::vector<Telemetry::Event> Telemetry::EventsIn(const std::vector<std::string>& requests) {
  std::vector<Event> events;
  std::set<std::pair<std::string, int>> known;
  for (const std::string& request : requests) {
    // A body that can't be read counts as one without batches.
    for (const Batch& batch : ReadJson<Batches>(request).value_or(Batches()).All) {
      for (const JsonValue& record : batch.Records) {
        const Event* event = record.As<Event>();
        // Records that Take has refused turn up here too and are dropped. The key is taken last,
        // so a nameless event with index 4 leaves that index free for a complete one.
        const bool is_new =
            event && IsComplete(*event) && known.emplace(batch.Uuid, IndexOf(*event)).second;
        if (is_new) events.push_back(*event);
      }
    }
  }
  return events;
}

}  // namespace Glintara::Servers
