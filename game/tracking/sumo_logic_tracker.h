#pragma once

#include <optional>
#include <string>

#include "core/device/device_info_base.h"
#include "core/json/json_value.h"
#include "engine/runtime/clock.h"
#include "engine/runtime/current.h"
#include "engine/runtime/task.h"

namespace Glintara::Tracking {

/// Tells a log collector how the game gets from its start to the first lobby, and what goes wrong
/// on the way. After that it is silent. Without the collector's address it is silent from the
/// start.
class SumoLogicTracker {
 public:
  static SumoLogicTracker& Current() { return *Engine::current<SumoLogicTracker>; }

  SumoLogicTracker(std::optional<std::string> address,
                   std::shared_ptr<Qorvel::Core::Platform::DeviceInfoBase> device)
      : _address(std::move(address)), _device(std::move(device)) {}

  void OnAppStarted();
  void OnInteractive();
  void OnLoginStart(const std::string& method);
  /// Without an error code, the step has succeeded. Each success is told once.
  void OnVendorLogin(const std::string& vendor, const std::string& error_code = {});
  void OnWebLogin();
  void OnWebLoginFail(const std::string& reason);
  void OnGameServerLogin(const std::string& error_code = {});
  void OnSuccessfulLogin();
  void OnMainView();
  void OnSocketError(const std::string& kind, const std::string& message);
  /// From the next launch on, the player isn't new any more.
  void OnApplicationQuit();

 private:
  using JsonObject = Qorvel::Core::JsonUtil::JsonObject;

  JsonObject Create(const char* counter, const char* step) const;
  /// Sends the result of a step. Once the step has succeeded, later successes aren't sent.
  void PostResult(JsonObject entry, const std::string& error_code, bool& has_succeeded);
  Engine::Task<> Post(JsonObject entry);

  const std::optional<std::string> _address;
  const std::shared_ptr<Qorvel::Core::Platform::DeviceInfoBase> _device;
  Engine::UtcTime _cold_start_time;
  std::string _session_id;
  std::string _user_type;
  bool _vendor_login_funnel_completed = false;
  bool _web_server_login_funnel_completed = false;
  bool _game_server_login_funnel_completed = false;
  bool _login_funnel_completed = false;

  Engine::MakeCurrent<SumoLogicTracker> _current{*this};
};

}  // namespace Glintara::Tracking
