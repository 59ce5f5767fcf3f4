#include "backend/services/telemetry.h"

#include <optional>
#include <vector>

namespace Glintara::Servers {

using Qorvel::Core::JsonUtil::JsonValue;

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

}  // namespace

Engine::HttpResponse Telemetry::Take(const WebCall& call) {
  const auto batches = call.Body<Batches>();
  if (!batches) return Json(400, "{}");
  Answer answer{.Batches = batches->All.size()};
  for (const Batch& batch : batches->All) {
    BatchResult result{.Uuid = batch.Uuid};
    for (const JsonValue& record : batch.Records) {
      const Event* event = record.As<Event>();
      if (!event) return Json(400, "{}");
      const int index = event->GetInt("index", -1);
      if (event->GetString("qtrackEvent").empty()) {
        result.Refused.push_back({index});
      } else {
        Keep({batch.Uuid, index}, *event);
      }
    }
    if (!result.Refused.empty()) answer.Results.push_back(std::move(result));
  }
  return Json(200, answer);
}

void Telemetry::Keep(Id id, Event event) {
  if (!_known.insert(id).second) return;
  _ids.push_back(std::move(id));
  _events.push_back(std::move(event));
  if (_events.size() <= MostEvents) return;
  _known.erase(_ids.front());
  _ids.pop_front();
  _events.pop_front();
}

}  // namespace Glintara::Servers
