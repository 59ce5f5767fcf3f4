#pragma once

#include <utility>
#include <vector>

#include "engine/device/attribution.h"

namespace Engine {

/// Keeps what the partner would get, in the order in which it comes.
class LocalAttribution final : public Attribution {
 public:
  struct Call {
    /// "user", "details", "start", or the name of an event.
    std::string name;
    /// The id of the user, the key of the start.
    std::string text;
    Values values{};
  };

  const std::vector<Call>& Calls() const { return _calls; }

  void SetUserId(std::optional<std::string> id) override {
    _calls.push_back({"user", std::move(id).value_or("")});
  }
  void SetDetails(Values details) override {
    _calls.push_back({"details", "", std::move(details)});
  }
  void Start(std::string key) override { _calls.push_back({"start", std::move(key)}); }
  void Report(std::string event, Values values) override {
    _calls.push_back({std::move(event), "", std::move(values)});
  }
  std::string DeviceId() const override { return "local-device"; }

 private:
  std::vector<Call> _calls;
};

}  // namespace Engine
