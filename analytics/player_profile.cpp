/*
 * Reports the installation, language, notifications and device to telemetry, and keeps in the
 * preferences what was told and when. `NoteInstall` has to run before `TellOfInstall`, which reads
 * the time it has stored and would otherwise report 0. Marks are set once telemetry's `Log`
 * returns true, so that a refused call is tried again at the next sign-in. Model, device name, ids
 * and screen have no such marks and go out with each `TellOfPlayer`.
 */
#include "analytics/player_profile.h"

#include <cstdlib>

#include "core/dispatchers/time_util.h"
#include "core/text/text.h"
#include "telemetry/events/calls.h"
#include "telemetry/events/install_calls.h"

namespace Qorvel::Metrics::Analytics {

using Core::ToText;
using Core::Platform::TriState;
using Core::Util::TimeUtil::CurrentTimestamp;
using Qdk::Services::Track::AssociateCall;
using Qdk::Services::Track::CountCall;
using Qdk::Services::Track::DemographicCall;
using Qdk::Services::Track::InstallCall;
using Qdk::Services::Track::LanguageCall;

namespace {

// Devices in use have values stored under these names. Under a new name they would read as 0, and
// the installation would be told once more.
constexpr auto Installed = "installed";
constexpr auto InstallTime = "installed_utc_timestamp";

// An unknown state keeps a word of its own, so that telemetry doesn't take it for a no.
const char* Choose(TriState state, const char* if_true, const char* if_false) {
  if (state == TriState::Unknown) return "unknown";
  return state == TriState::True ? if_true : if_false;
}

}  // namespace

void PlayerProfile::SetInstalled() {
  _preferences->SetInt(_settings.Key(Installed), 1);
}

void PlayerProfile::NoteInstall() {
  // 0 means that no time is stored yet. Later launches stop here, which keeps the time of the
  // first one.
  if (_preferences->GetInt(_settings.Key(InstallTime)) != 0) return;
  _preferences->SetInt(_settings.Key(InstallTime), static_cast<std::int32_t>(CurrentTimestamp()));
  _preferences->Save();
}

void PlayerProfile::TellOfInstall(Core::Util::Snid network) {
  if (_preferences->GetInt(_settings.Key(Installed)) != 0) return;
  const auto time = std::chrono::seconds(_preferences->GetInt(_settings.Key(InstallTime)));
  if (_telemetry->Log(InstallCall{.Channel = network.ToString(), .Time = Engine::UtcTime(time)})) {
    SetInstalled();
  }
}

void PlayerProfile::TellOfPlayer(const std::string& session_id) {
  const std::string locale = _device->LocaleCode();
  TellEvery(
      _settings.BetweenLanguageLogTimeSpan, "language_utc_timestamp",
      LanguageCall{.Language = locale, .Classes = {.Kingdom = "os_locale"}, .IsChanged = false});
  // A copy, because the settings are shared and constant. The device's locale only fills the gap
  // when the game has set none.
  DemographicCall player = _settings.Demographic;
  if (!player.Locale) player.Locale = locale;
  TellEvery(_settings.BetweenDemographicLogTimeSpan, "demographic", player);
  _telemetry->LogCount("sku", 1,
                       {.Kingdom = _settings.AppVersion,
                        .Phylum = _device->OperatingSystem(),
                        .Class = _device->DeviceModel(),
                        .Family = _device->CarrierName(),
                        .Genus = _device->ConnectionType()},
                       session_id);
  TellEvery(
      _settings.BetweenNotificationLogTimeSpan, "notification",
      CountCall{
          .Counter = "notification",
          .Value = 1,
          .Classes = {.Kingdom = "game",
                      .Phylum = "push_notif",
                      .Class = "all",
                      .Family =
                          Choose(_device->AreRemoteNotificationsEnabled(), "enabled", "disabled"),
                      .Genus = Choose(_device->AreNotificationsDisplayed(), "displayed", "hidden")},
          .Attribute = session_id});
  TellOfIds();
  const auto display = _device->MainDisplaySize();
  _telemetry->Log(
      AssociateCall{.Attribute = "screen_details",
                    .Value1 = "",
                    .Classes = {.Class = Core::Format("{0}*{1}", static_cast<int>(display.Width),
                                                      static_cast<int>(display.Height)),
                                .Family = ToText(static_cast<int>(_device->MainDisplayDpi()))}});
  _telemetry->LogCount("device_name", 1, {.Genus = _device->DeviceName()}, session_id);
}

// Sends the call if `period` has passed since the time stored under `name`, in seconds. What was
// never told reads as 0, so decades seem to have passed and it is due at once.
template <class Call>
void PlayerProfile::TellEvery(Engine::Seconds period, const char* name, const Call& call) {
  const std::int64_t now = CurrentTimestamp();
  // The distance counts in both directions. If the clock was set back and the stored time lies two
  // days ahead, 172800 seconds exceed a period of one day, and the call is sent instead of waiting
  // for the clock to catch up.
  const std::chrono::seconds since(std::abs(now - _preferences->GetInt(_settings.Key(name))));
  if (since < period) return;
  if (_telemetry->Log(call))
    _preferences->SetInt(_settings.Key(name), static_cast<std::int32_t>(now));
}

void PlayerProfile::TellOfIds() const {
  constexpr auto ClientVersion = "6.0.2";
  const std::pair<const char*, std::string> ids[]{{"Android_id", _device->AndroidId()},
                                                  {"Google_aid", _device->GoogleAdvertisingId()}};
  for (const auto& [kind, id] : ids) {
    _telemetry->Log(AssociateCall{
        .Attribute = "unique_device_identifier",
        .Value1 = id,
        .Classes = {.Kingdom = Choose(_device->IsAdTrackingEnabled(), "false", "true"),
                    .Phylum = ClientVersion,
                    .Class = ToText(_settings.Environment),
                    .Family = kind,
                    .Genus = "Client"}});
  }
}

}  // namespace Qorvel::Metrics::Analytics
