/*
 * Posts JSON entries about the way from launch to lobby to a log collector. The event methods
 * build an entry with Create, add what is particular to their step and hand it to Post, some of
 * them through PostResult, which drops repeated successes. OnAppStarted has to run first, because
 * it sets the start time, session and user type that Create copies into the entries. OnMainView
 * ends the reporting: it sets a flag that makes Post return at once.
 */
#include "game/tracking/sumo_logic_tracker.h"

#include "core/files/preferences.h"
#include "core/json/json.h"
#include "core/text/text.h"
#include "core/values/guid.h"
#include "framework/log/qtr_logger.h"
#include "framework/web/game_version.h"
#include "framework/web/web_service.h"

namespace Glintara::Tracking {

using Engine::Clock;
using Engine::Task;
using Qorvel::Core::Format;
using Qorvel::Core::ToText;
using Qorvel::Core::JsonUtil::Json::Serialize;
using Qorvel::Core::Util::Preferences;
using Qtr::Systems::Logging::QtrLogger;
using Qtr::Web::WebService;

namespace {

constexpr auto SumoLogicTrackerFirstInstallKey = "SumoLogicTrackerFirstInstallKey";

}  // namespace

void SumoLogicTracker::OnAppStarted() {
  // Create measures `cumulative_ts` from this moment, so it is set before the first entry is
  // built.
  _cold_start_time = Clock::Current().UtcNow();
  _session_id = Qorvel::Core::Util::NewGuid();
  // The key is written by OnApplicationQuit. Until that has happened once, launches count as
  // "new".
  _user_type = Preferences().GetBool(SumoLogicTrackerFirstInstallKey) ? "existing" : "new";
  Post(Create("game_launch", "1"));
}

void SumoLogicTracker::OnInteractive() {
  Post(Create("login_screen", "2"));
}

void SumoLogicTracker::OnLoginStart(const std::string& method) {
  JsonObject entry = Create("login_click", "3");
  entry["login_method"] = method;
  Post(std::move(entry));
}

void SumoLogicTracker::OnVendorLogin(const std::string& vendor, const std::string& error_code) {
  // This also drops errors that come after a success. PostResult alone would still send those, as
  // it does for the web and game server steps.
  if (_vendor_login_funnel_completed) return;
  JsonObject entry = Create("vendor_login", "4");
  entry["sdk_name"] = vendor;
  PostResult(std::move(entry), error_code, _vendor_login_funnel_completed);
}

void SumoLogicTracker::OnWebLogin() {
  PostResult(Create("web_server_login", "5"), {}, _web_server_login_funnel_completed);
}

// Doesn't go through PostResult, which would take an empty reason for a success. Here the entry is
// an error even without a reason.
void SumoLogicTracker::OnWebLoginFail(const std::string& reason) {
  JsonObject entry = Create("web_server_login", "5");
  entry["result"] = "error";
  if (!reason.empty()) entry["error_code"] = reason;
  Post(std::move(entry));
}

void SumoLogicTracker::OnGameServerLogin(const std::string& error_code) {
  PostResult(Create("game_server_login", "6"), error_code, _game_server_login_funnel_completed);
}

void SumoLogicTracker::OnSuccessfulLogin() {
  JsonObject entry = Create("login_time", "8");
  // The result is the login time itself, the same text as `cumulative_ts`, or null if no time has
  // passed.
  entry["result"] = entry["cumulative_ts"];
  Post(std::move(entry));
}

void SumoLogicTracker::OnMainView() {
  Post(Create("lobby_seen", "7"));
  // Set only after the call above, since Post checks the flag first and would otherwise drop
  // `lobby_seen` too.
  _login_funnel_completed = true;
}

void SumoLogicTracker::OnSocketError(const std::string& kind, const std::string& message) {
  // A socket error can happen at different points, so it has no step number and `step` stays null.
  JsonObject entry = Create("socket_error", nullptr);
  entry["result"] = kind;
  entry["error_code"] = message;
  Post(std::move(entry));
}

void SumoLogicTracker::OnApplicationQuit() {
  Preferences().SetBool(SumoLogicTrackerFirstInstallKey, true);
}

Qorvel::Core::JsonUtil::JsonObject SumoLogicTracker::Create(const char* counter,
                                                            const char* step) const {
  const Engine::UtcTime now = Clock::Current().UtcNow();
  const auto elapsed = std::chrono::floor<std::chrono::milliseconds>(now - _cold_start_time);
  // What isn't known is sent as null.
  JsonObject entry{{"counter", counter},
                   {"step", nullptr},
                   {"ts", Engine::TimeText(now, "%m/%d/%Y %H:%M:%S")},
                   {"os", _device->OperatingSystem()},
                   {"device_name", _device->DeviceModel()},
                   {"conn", _device->ConnectionType()},
                   {"device_id", _device->DeviceUniqueIdentifier()},
                   {"session", _session_id},
                   {"cumulative_ts", nullptr},
                   {"login_method", nullptr},
                   {"result", nullptr},
                   {"error_code", nullptr},
                   {"build_number", Qtr::Build::GameVersion::Current().BuildNumber()},
                   {"sdk_name", nullptr},
                   {"user_type", _user_type}};
  if (step) entry["step"] = step;
  // Seconds with a fraction: 1500 ms become "1.5". At the moment of the start the value stays
  // null.
  if (elapsed.count() > 0) entry["cumulative_ts"] = ToText(Engine::Seconds(elapsed).count());
  return entry;
}

void SumoLogicTracker::PostResult(JsonObject entry, const std::string& error_code,
                                  bool& has_succeeded) {
  if (error_code.empty()) {
    // The exchange marks the step as succeeded and tells whether it already was, so only the first
    // success gets past this line. Errors leave the flag alone.
    if (std::exchange(has_succeeded, true)) return;
    entry["result"] = "success";
  } else {
    entry["result"] = "error";
    entry["error_code"] = error_code;
  }
  Post(std::move(entry));
}

Task<> SumoLogicTracker::Post(JsonObject entry) {
  if (_login_funnel_completed || !_address) co_return;
  // Read before the entry is moved into Serialize, because the log lines after the response still
  // need the name.
  const std::string counter = entry.GetString("counter");
  std::string text = Serialize(std::move(entry));
  QtrLogger::Info("[SumoLogicTracker] <<< " + text);
  auto& web = WebService::Current();
  const auto response =
      co_await web.SendRequestAsync(web.CreateExternalServiceRequest(*_address, std::move(text)));
  // A timeout is only logged. The entry isn't sent again, and the status line below is written as
  // well.
  if (response.IsTimeout) {
    QtrLogger::Info(Format("[SumoLogicTracker][{0}] >>> WebRequest timeout.", counter));
  }
  QtrLogger::Info(Format("[SumoLogicTracker][{0}] >>> Status:{1} {2}", counter, response.HttpStatus,
                         response.RawResponse ? response.RawResponse : response.ErrorMessage));
}

}  // namespace Glintara::Tracking
