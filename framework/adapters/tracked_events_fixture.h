#pragma once

#include <string>
#include <vector>

#include "framework/adapters/track_system_base.h"

namespace Qtr::Tracking {

/// For tests: remembers what the game tells about itself.
class TrackedEvents final : public TrackSystemBase {
 public:
  std::string SessionId() const override { return "session"; }
  void Track(const AnalyticsEvent& event) override { events.push_back(event); }
  void Log(Qorvel::Qdk::Services::Track::TrackEvent event) override {
    logged.push_back(event.Name + ' ' + event.Data);
  }
  void LogAssociate(std::int64_t user_id) override { users.push_back(user_id); }
  void StartPingLog() override { ++ping_starts; }

  /// One text an event, with what is set: "connection reconnect ServerClose 12 session : 5".
  std::vector<std::string> Texts() const {
    std::vector<std::string> texts;
    for (const auto& event : events) {
      std::string& text = texts.emplace_back(event.Counter);
      for (const std::string& part :
           {event.Kingdom, event.Phylum, event.Class, event.Family, event.Genus,
            event.Value == 0 ? "" : std::to_string(event.Value), event.Attribute}) {
        if (!part.empty()) text += ' ' + part;
      }
    }
    return texts;
  }

  std::vector<AnalyticsEvent> events;
  /// The name and the data of each event.
  std::vector<std::string> logged;
  std::vector<std::int64_t> users;
  int ping_starts = 0;
};

}  // namespace Qtr::Tracking
