/*
 * Tells the events around matches: launch and loading, login, boosters owned, lost connections,
 * pauses, the lobby and the tutorial. Where events belong together, the first call stores a time
 * in the preferences and the later ones read it as their common id or as the start of a duration.
 * So `OnAppStarted` comes before `TrackLoadTime`, `Disconnect` before `Reconnect`, and the
 * tutorial's `Start` before its `Play` and `End`. The phases already told and the pause flag live
 * in memory and start afresh with the program.
 */
#include "game/tracking/session_tracking.h"

#include <set>
#include <utility>
#include <vector>

#include "core/device/device_info.h"
#include "core/files/preferences.h"
#include "core/text/enum_name.h"
#include "framework/adapters/qis_authentication.h"
#include "framework/web/game_version.h"
#include "game/duel/game_manager.h"
#include "game/match3/moves/booster_type.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/models/user_data_model.h"
#include "game/tracking/tracker_util.h"

namespace Glintara::Tracking {

using Qorvel::Core::Util::Preferences;
using Qtr::Build::GameVersion;
using Qtr::Network::DisconnectReason;
using Qtr::Systems::Authentication::QisAuthentication;
using Qtr::Tracking::TrackSystemBase;

namespace {

std::string VersionText() {
  const auto& version = GameVersion::Current();
  return JoinFields(version.BuildVersion(), version.BuildNumber());
}

// The time in milliseconds doubles as an id. Storing a new one replaces the last, so events that
// belong together must read it before the next call.
std::string StoreNow(const char* key) {
  const std::int64_t now = TimestampInMilliseconds();
  Preferences().SetLong(key, now);
  return std::to_string(now);
}

}  // namespace

namespace AppTrackingHelper {

namespace {

constexpr auto AppLaunchTimestampPrefsKey = "AppLaunchTimestampPrefsKey";

// The phases told since the last `OnAppStarted`.
std::set<std::string> tracked_phases;

}  // namespace

void OnAppStarted() {
  // The phases may be told again, now measured from the new start.
  tracked_phases.clear();
  SaveTimestampForTracking();
}

// Called on its own, this moves the start of the measurement but leaves the phases that were told
// as they are.
void SaveTimestampForTracking() {
  Preferences().SetLong(AppLaunchTimestampPrefsKey, TimestampInSeconds());
}

void TrackLoadTime(const std::string& phase) {
  // `insert` reports false for a phase that is there already, so just the first arrival counts.
  // With a start at second 100 and a phase reached at 107, the value is 7.
  if (!tracked_phases.insert(phase).second) return;
  Tell({.Counter = "performance",
        .Value = TimestampInSeconds() - Preferences().GetLong(AppLaunchTimestampPrefsKey),
        .Kingdom = "load_time_mobile",
        .Phylum = phase,
        .Class = Qorvel::Core::Platform::DeviceInfo::Instance()->DeviceName(),
        .Genus = GameVersion::Current().BuildNumber()});
}

void OnAppOpen() {
  const std::int64_t user_id = Data::UserDataModel::Current().UserId();
  Tell({.Counter = "app_open",
        .Kingdom = QisAuthentication::Current().GetLoginMethod(),
        .Phylum = GameVersion::Current().BuildNumber(),
        .Class = std::to_string(user_id)});
  auto& telemetry = TrackSystemBase::Current();
  telemetry.LogAssociate(user_id);
  telemetry.StartPingLog();
}

namespace {

void TrackIdfaPopup(const char* phylum) {
  auto& telemetry = TrackSystemBase::Current();
  // The session id is in both the event for seeing the popup and the one for the answer, which
  // lets them be matched.
  telemetry.Track({.Counter = "idfa_popup",
                   .Attribute = telemetry.SessionId(),
                   .Kingdom = "native_popup",
                   .Phylum = phylum});
}

}  // namespace

void IdfaPopupSeen() {
  TrackIdfaPopup("seen");
}

void IdfaPopupAction(bool accepted) {
  TrackIdfaPopup(accepted ? "accept" : "reject");
}

}  // namespace AppTrackingHelper

namespace AccountLoginTrackingHelper {

namespace {

constexpr auto AuthenticateDomainKey = "AuthenticateDomainKey";
constexpr auto OldGenusKey = "OldGenusKey";

}  // namespace

void SetAuthenticateDomain(const std::string& domain) {
  Preferences().SetString(AuthenticateDomainKey, domain);
}

// Keeps the genus as it is at this moment. `AccountLogin` tells this stored value and not the
// current one, so call it before anything that changes the genus.
void SetOldGenus() {
  Preferences().SetString(OldGenusKey, TrackerUtil::GetCommonGenus());
}

// The domain and the old genus are read but not deleted. Set both before a login, or the values of
// an earlier one are told.
void AccountLogin() {
  Tell({.Counter = "account_login",
        .Kingdom = QisAuthentication::Current().GetLoginMethod(),
        .Phylum = Preferences().GetString(AuthenticateDomainKey),
        .Class = FirstTimeConfig::IsFirstGroup() ? "a" : "b",
        .Family = Preferences().GetString(OldGenusKey)});
}

}  // namespace AccountLoginTrackingHelper

namespace BoosterInventoryTrackingHelper {

namespace {

/// "2:-1/3:4/5:0/": how many the player has of each; of the default boosters everybody has enough.
std::string InventoryText(const std::vector<Data::Booster>& boosters) {
  std::string text;
  for (const Data::Booster& booster : boosters) {
    const int count =
        booster.IsDefault ? -1 : Data::BoostersModel::Current().GetBoosterCount(booster.Id);
    // The slash ends each entry, the last one included. No boosters give an empty text.
    text += JoinFields(booster.Id, count) + "/";
  }
  return text;
}

}  // namespace

void SendBoosterEvents(bool is_game_opened) {
  const auto& boosters = Data::BoostersModel::Current();
  // One event for each class, with the selected booster and the inventory both taken from that
  // class.
  const auto track = [&](const char* counter, Data::BoosterClass of) {
    TrackSystemBase::Current().Track(
        {.Counter = counter,
         // Those who read these events expect the bracket.
         .Attribute = WithSession(Data::GameManager::Current().GameId()) + ")",
         .Kingdom = is_game_opened ? "app_open" : "game_start",
         .Family = JoinFields(boosters.Selected(of)),
         .Genus = InventoryText(boosters.GetSortedBoosters(of))});
  };
  track("attack_booster_inventory", Data::BoosterClass::Attack);
  track("score_booster_inventory", Data::BoosterClass::Score);
}

}  // namespace BoosterInventoryTrackingHelper

namespace ConnectionTrackingHelper {

namespace {

constexpr auto DisconnectIdKey = "DisconnectIdKey";
constexpr auto DisconnectReasonKey = "DisconnectReasonKey";

/// About the last loss of the connection.
void Track(const char* kingdom, std::int64_t value = 0) {
  // Id and reason come from the preferences, so a reconnection names the same loss as the event
  // before it, even after a restart.
  const Preferences preferences;
  const auto reason = static_cast<DisconnectReason>(preferences.GetInt(DisconnectReasonKey));
  Tell({.Counter = "connection",
        .Value = value,
        .Attribute = WithSession(preferences.GetLong(DisconnectIdKey)),
        .Kingdom = kingdom,
        .Phylum = TrackerUtil::GetGameState(),
        .Class = std::string(Qorvel::Core::EnumName(reason)),
        .Family = VersionText()});
}

}  // namespace

void Disconnect(DisconnectReason reason) {
  // Id and reason must both be stored before `Track`, which reads them back.
  StoreNow(DisconnectIdKey);
  Preferences().SetInt(DisconnectReasonKey, static_cast<int>(reason));
  Track("disconnect");
}

// Stores nothing, and so shares the id of the last `Disconnect`. Fractions of a second are
// dropped.
void Reconnect(Engine::Seconds duration) {
  Track("reconnect", static_cast<std::int64_t>(duration.count()));
}

}  // namespace ConnectionTrackingHelper

namespace InterruptionTrackingHelper {

namespace {

constexpr auto InterruptionIdKey = "InterruptionIdKey";

// Not kept over a restart: a pause in which the program ended gets no "resume".
bool is_paused = false;

/// About the last pause.
void Track(const char* kingdom, std::int64_t value = 0) {
  Tell({.Counter = "interruption",
        .Value = value,
        .Attribute = WithSession(Preferences().GetLong(InterruptionIdKey)),
        .Kingdom = kingdom,
        .Phylum = TrackerUtil::GetGameState(),
        .Family = VersionText()});
}

}  // namespace

void Pause() {
  // `exchange` sets the flag and returns what it was. A second pause in a row is ignored and
  // leaves the id of the first, which "resume" will need.
  if (std::exchange(is_paused, true)) return;
  StoreNow(InterruptionIdKey);
  Track("pause");
}

void Resume(Engine::Seconds away) {
  // Tells nothing unless a pause came before, so two calls in a row give one event.
  if (std::exchange(is_paused, false)) Track("resume", static_cast<std::int64_t>(away.count()));
}

}  // namespace InterruptionTrackingHelper

namespace ViewTrackingHelper {

void ViewLobby() {
  Tell({.Counter = "view", .Kingdom = "lobby", .Phylum = "lobby", .Class = "auto_trigger"});
}

}  // namespace ViewTrackingHelper

namespace TutorialLobbyTrackingHelper {

namespace {

// In milliseconds, as an id, while the time below is in seconds, for the duration.
constexpr auto TutorialIdKey = "TutorialIdKey";
constexpr auto TutorialTimeKey = "TutorialTimeKey";
constexpr auto TutorialPlayIdKey = "TutorialPlayIdKey";

// Whether the tutorial is complete is asked for each event. The phylum of "tutorial_end" thus
// depends on whether the tutorial is marked complete before or after `End` is called.
AnalyticsEvent EventOf(const char* kingdom) {
  return {.Counter = "tutorial",
          .Attribute = std::to_string(Preferences().GetLong(TutorialIdKey)),
          .Kingdom = kingdom,
          .Phylum = FirstTimeConfig::IsTutorialComplete() ? "faq" : "ftue"};
}

}  // namespace

void Start() {
  // Before `EventOf`, which reads the id for the event.
  StoreNow(TutorialIdKey);
  Preferences().SetLong(TutorialTimeKey, TimestampInSeconds());
  TrackSystemBase::Current().Track(EventOf("start"));
}

void Play() {
  AnalyticsEvent event = EventOf("play");
  // The tutorial's id followed by one of its own for this call, as in
  // "1798012800000:1798012805000".
  event.Attribute = JoinFields(event.Attribute, StoreNow(TutorialPlayIdKey));
  TrackSystemBase::Current().Track(event);
}

void End() {
  AnalyticsEvent event = EventOf("tutorial_end");
  event.Class = "complete";
  // Seconds since `Start`; `Play` doesn't begin the measurement again.
  event.Value = TimestampInSeconds() - Preferences().GetLong(TutorialTimeKey);
  TrackSystemBase::Current().Track(event);
}

}  // namespace TutorialLobbyTrackingHelper

}  // namespace Glintara::Tracking
