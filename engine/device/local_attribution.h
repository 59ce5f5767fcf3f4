#pragma once

#include <utility>
#include <vector>

#include "engine/device/attribution.h"
#include "engine/runtime/console.h"
#include "engine/runtime/current.h"

namespace Engine {

/// Stands in for the partner on this machine: keeps all reports in memory.
class LocalAttribution final : public Attribution {
 public:
  struct Event {
    /// The first one is "start".
    std::string name;
    Values values;
    // The user id and the details that were set at that time.
    std::optional<std::string> user_id;
    Values details;
  };

  const std::vector<Event>& Events() const { return _events; }
  std::vector<std::string> Names() const {
    std::vector<std::string> names;
    for (const Event& event : _events) names.push_back(event.name);
    return names;
  }
  /// What happens when a player follows this link into the game.
  void Follow(const std::string& link) const {
    if (_options.on_link) _options.on_link(link);
  }

  void SetUserId(std::optional<std::string> id) override { _user_id = std::move(id); }
  void SetDetails(Values details) override { _details = std::move(details); }
  void SetPushToken(std::string) override {}  // this machine gets no push notifications
  void Start(Options options) override {
    _options = std::move(options);
    Report("start", {{"key", _options.key}, {"app_id", _options.app_id}});
  }
  void Report(std::string event, Values values) override {
    if (_options.is_debug) Console::Log("The attribution partner hears: " + event);
    _events.push_back({std::move(event), std::move(values), _user_id, _details});
  }
  std::string DeviceId() const override { return "local-device"; }

 private:
  Options _options;
  std::optional<std::string> _user_id;
  Values _details;
  std::vector<Event> _events;
  MakeCurrent<LocalAttribution> _current{*this};
};

}  // namespace Engine
