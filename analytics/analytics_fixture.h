#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "analytics/analytics_service.h"
#include "core/values/guid.h"
#include "telemetry/track_fixture.h"

namespace Qorvel::Metrics::Analytics {

/// For tests: a game that is opened, left and killed again and again.
class AnalyticsFixture : public Qdk::Services::Track::TrackFixture {
 protected:
  /// It finds what the last launch has saved.
  void Open(const std::string& version = "1.2") {
    client->SetSession(nullptr);
    measured.AppVersion = version;
    Launch();
    stores.push_back(std::make_unique<Engine::KeyValueStore>(folder.Path() / "preferences"));
    lifecycle = std::make_shared<Core::Util::ApplicationLifecycle>();
    analytics.emplace(
        AnalyticsService::Parts{
            .Telemetry = service,
            .Client = client,
            .Preferences = std::make_shared<Core::Util::Preferences>(*stores.back()),
            .Device = phone,
            .Lifecycle = lifecycle,
            .HeartBeat = main_thread->GenerateHeartBeat(),
            .Log = log},
        measured);
    analytics->OnAppStarted();
  }
  void SignIn(const Qdk::Services::Common::SharedSession& player = Player(3000)) {
    net->SetIsOnline(true);
    client->SetSession(player);
  }
  void LeaveFor(Engine::Seconds time) {
    lifecycle->Pause(true);
    main.clock.Advance(time);
    lifecycle->Pause(false);
  }
  void Quit() {
    lifecycle->Stop();
    Kill();
  }
  /// Kills the game without notice, so that it can't save anything more.
  void Kill() { analytics.reset(); }

  /// What has arrived since the last time: of each event the members that classify it, and its
  /// value.
  std::vector<std::string> Told() {
    Run(Engine::Seconds{6});
    std::vector<std::string> texts;
    for (const auto& event : std::exchange(events, {})) {
      std::string text = event.GetString("qtrackEvent");
      for (const char* key :
           {"counter", "value", "kingdom", "phylum", "class", "family", "genus"}) {
        if (const auto part = event.GetString(key); !part.empty()) text += ' ' + part;
      }
      texts.push_back(text);
    }
    return texts;
  }

  /// What has arrived since the last time: all that each event says, but for its time and ids.
  std::vector<std::string> ToldInFull() {
    Run(Engine::Seconds{6});
    const std::set<std::string> of_all{"qtrackEvent", "clientDeviceTs", "appLoadId", "playerId",
                                       "index"};
    std::vector<std::string> texts;
    for (const auto& event : std::exchange(events, {})) {
      std::string& text = texts.emplace_back(event.GetString("qtrackEvent"));
      for (const auto& [key, value] : event) {
        const std::string part = event.GetString(key);
        const bool is_session_id = part.size() == Core::Util::NewGuid().size();
        if (!part.empty() && !is_session_id && !of_all.contains(key)) text += ' ' + part;
      }
    }
    return texts;
  }

  /// The stores of killed games are kept until the test ends, because a store saves its values when
  /// it is destroyed.
  std::vector<std::unique_ptr<Engine::KeyValueStore>> stores;
  std::shared_ptr<Core::Util::ApplicationLifecycle> lifecycle;
  AnalyticsSettings measured{.AppId = "5000001"};
  /// Null, as in most games.
  std::shared_ptr<MetricsLog> log;
  std::optional<AnalyticsService> analytics;
};

}  // namespace Qorvel::Metrics::Analytics
