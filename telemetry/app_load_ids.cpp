#include "telemetry/app_load_ids.h"

#include <limits>
#include <utility>

#include "core/dispatchers/time_util.h"
#include "core/values/guid.h"
#include "telemetry/cold_start_profile.h"
#include "telemetry/events/client_events.h"

namespace Qorvel::Qdk::Services::Track {

namespace {

std::int64_t WithoutSmallest(std::int64_t id) {
  constexpr auto Smallest = std::numeric_limits<std::int64_t>::min();
  return id == Smallest ? Smallest + 2 : id;
}

}  // namespace

AppLoadIds::AppLoadIds(std::shared_ptr<Core::Util::Preferences> preferences,
                       std::shared_ptr<Common::ServiceClient> client,
                       std::shared_ptr<Core::Platform::DeviceInfoBase> device_info,
                       std::shared_ptr<TrackHooks> hooks, const TrackSettings& settings)
    : _preferences(std::move(preferences)),
      _client(std::move(client)),
      _device_info(std::move(device_info)),
      _hooks(std::move(hooks)),
      _app_version(settings.AppVersion),
      _is_server(settings.InitializeForServer) {
  if (_is_server || _preferences->HasKey(InstallTimeKey)) return;
  _preferences->SetLong(InstallTimeKey, Core::Util::TimeUtil::CurrentTimestamp());
  _preferences->Save();
}

std::optional<std::int64_t> AppLoadIds::Current() const {
  const std::int64_t id = _current;
  return id == None ? std::nullopt : std::optional(id);
}

std::int64_t AppLoadIds::Initialize(const std::string& action, bool is_analytics_triggered,
                                    const Log& log) {
  if (_cold) return *_cold;
  const std::int64_t id = Generate(_is_server);
  _cold = id;
  const std::int64_t last_id = _preferences->GetLong(ColdIdKey, id);
  const std::int64_t cold_starts = _preferences->GetLong(ColdStartsKey) + 1;
  const bool is_new_version =
      !_app_version.empty() && _preferences->GetString(AppVersionKey) != _app_version;
  _preferences->SetLong(ColdIdKey, id);
  _preferences->SetLong(ColdStartsKey, cold_starts);
  _preferences->DeleteKey(WarmIdKey);
  if (is_new_version) _preferences->SetString(AppVersionKey, _app_version);
  _preferences->Save();

  LogColdStartProfile({.LastColdId = last_id,
                       .ServerLoadId = SetCurrent(id),
                       .ColdStarts = cold_starts,
                       .Action = action,
                       .IsAnalyticsTriggered = is_analytics_triggered,
                       .AppId = _client->Settings().QorvelAppId,
                       .AppVersion = _app_version,
                       .IsNewVersion = is_new_version},
                      *_device_info, log);
  _hooks->AppLoadIdInitialized.Call(id);
  return id;
}

std::int64_t AppLoadIds::Refresh(const std::string& action, bool is_analytics_triggered,
                                 const Log& log) {
  Initialize("OnRefreshAppLoadId", is_analytics_triggered, log);
  const auto tell_of_action = [&] {
    return log(ToTrackEvent(QTrackWarmAppLoadId{
        .WarmAppLoadId = _cold, .Action = action, .IsAnalyticsTriggered = is_analytics_triggered}));
  };
  if (action == "OnRenewSession" || _preferences->HasKey(WarmIdKey)) tell_of_action();
  const std::int64_t id = Generate(_is_server);
  const std::int64_t server_load_id = SetCurrent(id);
  _preferences->SetLong(WarmIdKey, id);
  bool are_taken = tell_of_action();
  are_taken &= log(ToTrackEvent(QTrackServerLoadId{.ServerLoadId = server_load_id}));
  are_taken &= log(ToTrackEvent(QTrackWarmAppLoadCounter{.WarmAppLoadCounter = ++_refreshes}));
  if (are_taken) _preferences->DeleteKey(WarmIdKey);
  _preferences->Save();
  _hooks->AppLoadIdRefreshed.Call(id);
  return id;
}

std::int64_t AppLoadIds::Generate(bool is_for_server) {
  const std::int64_t number = Core::Util::NewNumber();
  return is_for_server ? WithoutSmallest(number & ~std::int64_t{1}) : number | 1;
}

std::int64_t AppLoadIds::SetCurrent(std::int64_t id) {
  _current = id;
  const std::int64_t server_load_id = WithoutSmallest(id & ~std::int64_t{1});
  _client->SetQxAppLoadId(server_load_id);
  return server_load_id;
}

}  // namespace Qorvel::Qdk::Services::Track
