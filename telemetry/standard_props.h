#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "services/service_client.h"
#include "telemetry/app_load_ids.h"
#include "telemetry/track_settings.h"

namespace Qorvel::Qdk::Services::Track {

/// Adds to the members of a request who sends it, on what, and in which launch.
class StandardProps {
 public:
  StandardProps(std::shared_ptr<Common::ServiceClient> client,
                std::shared_ptr<Core::Platform::DeviceInfoBase> device_info,
                std::shared_ptr<AppLoadIds> app_load_ids, StandardPropsStrategy strategy)
      : _client(std::move(client)),
        _device_info(std::move(device_info)),
        _app_load_ids(std::move(app_load_ids)),
        _strategy(strategy) {}

  /// How the sender is written depends on `type`: a type of message, or "sendKey". Returns false
  /// when no signed-in player can be named.
  bool Write(std::string& members, std::string_view type = {}) const;

 private:
  const std::shared_ptr<Common::ServiceClient> _client;
  const std::shared_ptr<Core::Platform::DeviceInfoBase> _device_info;
  const std::shared_ptr<AppLoadIds> _app_load_ids;
  const StandardPropsStrategy _strategy;
};

}  // namespace Qorvel::Qdk::Services::Track
