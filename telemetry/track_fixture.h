/*
 * Lets tests run telemetry against a service that the fixture plays itself. Launch builds the
 * telemetry service, and has to come before Count, which logs through it. Preferences and the
 * storage folder outlive a launch, so a later one finds what an earlier one left. Run moves the
 * clock on, and Answer unpacks what arrives, counts the records and hands the first copy of each
 * to Receive. Tests change answer and answered_requests to make the service refuse or fall silent.
 */
#pragma once

#include <algorithm>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/dispatchers/engine_thread_dispatcher.h"
#include "core/json/json.h"
#include "engine/runtime/workers.h"
#include "engine/storage/temporary_folder.h"
#include "services/gzip.h"
#include "services/services_fixture.h"
#include "telemetry/batched_track_service.h"

namespace Qorvel::Qdk::Services::Track {

/// For tests: telemetry on a phone, and the service that receives it.
class TrackFixture : public ServicesFixture {
 protected:
  using JsonObject = Core::JsonUtil::JsonObject;

  TrackFixture() {
    answer.body = R"({"batches":1,"batchResults":[]})";
    settings.StoragePath = folder.Path();
    settings.AppVersion = "1.2";
  }

  /// Ends the program, if it was running, and starts it.
  void Launch() {
    // The old service lets go of its parts before a new one is built on the same folder and
    // preferences.
    service.reset();
    // Waits until the work of earlier launches is finished.
    workers.emplace();
    // Made anew at each launch from the lasting preferences. The sender's props and the service
    // share this one object.
    const auto ids = std::make_shared<AppLoadIds>(preferences, client, phone, hooks, settings);
    const StandardProps sender(client, phone, ids, settings.Sender);
    service = std::make_shared<BatchedTrackService>(
        BatchedTrackService::Parts{
            .Sender = std::make_shared<TrackServiceJson>(client, sender, hooks),
            .Client = client,
            .NetStatus = net,
            .MainThread = main_thread,
            .HeartBeat = main_thread->GenerateHeartBeat(),
            .AppLoadIds = ids,
            .Hooks = hooks,
            .Preferences = preferences},
        settings);
    workers.emplace();
  }
  void SignIn() {
    net->SetIsOnline(true);
    client->SetSession(Player(3000));
  }
  // Goes in steps of half a second, so 6 seconds take 12 frames. A time between two steps is
  // rounded up to the next.
  void Run(Engine::Seconds time) {
    for (const auto end = main.clock.RealTime() + time; main.clock.RealTime() < end;) {
      main.Frame(Engine::Seconds{0.5});
    }
  }
  // The end isn't included: Count(0, 3) logs 0, 1 and 2.
  void Count(int from, int to) {
    for (int i = from; i < to; ++i) service->LogCount("c", i);
  }

  Engine::Task<Engine::HttpResponse> Answer(const Engine::HttpRequest& request) override {
    // A body that doesn't begin with a brace is taken for gzip. If it can't be unpacked it becomes
    // an empty text, which is then not read for events.
    last_body = request.body.starts_with('{')
                    ? request.body
                    : Common::Gunzip(request.body, 10'000'000).value_or("");
    // With answered_requests at 2, the third request is the first to stay open. It still shows in
    // last_body and requests, but its events don't count as received.
    if (++requests > answered_requests) return silence.Task();
    // Records count as received just when the answer is 200, so a batch that was refused and comes
    // again isn't a repeat.
    if (answer.status == 200 && last_body.starts_with('{')) {
      const auto body = Core::JsonUtil::Json::Deserialize(last_body);
      for (const auto& batch : body.As<JsonObject>()->GetList<JsonObject>("batches")) {
        for (const auto& record : batch.GetList<JsonObject>("records")) {
          const std::string id = batch.GetString("batchUuid") + '/' + record.GetString("index");
          // Later copies raise the number but don't reach Receive, so a test can tell a repeat
          // from a first arrival.
          if (++received[id] == 1) Receive(record);
        }
      }
    }
    return ServicesFixture::Answer(request);
  }
  virtual void Receive(const JsonObject& event) { events.push_back(event); }

  /// The values of the counts that have arrived, sorted.
  std::vector<int> Counted() const {
    std::vector<int> values;
    for (const auto& event : events) {
      if (event.GetString("counter") == "c") values.push_back(event.GetInt("value"));
    }
    std::ranges::sort(values);
    return values;
  }

  std::string last_body;
  int requests = 0;
  /// Later requests are never answered.
  int answered_requests = 1'000'000;
  /// How often each event has come.
  std::map<std::string, int> received;
  /// Each of them once, in the order in which they came.
  std::vector<JsonObject> events;

  // Nothing here completes it, so the requests that wait for its task stay open.
  const Engine::TaskCompletionSource<Engine::HttpResponse> silence;
  TrackSettings settings;
  const Engine::TemporaryFolder folder;
  // Declared after the folder, so the workers are destroyed while it still exists.
  std::optional<Engine::Workers> workers;
  const std::shared_ptr<Core::Util::Preferences> preferences =
      std::make_shared<Core::Util::Preferences>(main.store);
  const std::shared_ptr<TrackHooks> hooks = std::make_shared<TrackHooks>();
  const std::shared_ptr<Core::Util::ThreadDispatcherBase> main_thread =
      std::make_shared<Core::EngineUtil::EngineThreadDispatcher>();
  const std::shared_ptr<Core::Net::NetStatus> net =
      std::make_shared<Core::Net::NetStatus>(web_client, Core::Net::NetSettings());
  // The last member, so it is destroyed first, while its parts and the workers are still there.
  std::shared_ptr<BatchedTrackService> service;
};

}  // namespace Qorvel::Qdk::Services::Track
