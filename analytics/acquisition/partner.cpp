/*
 * Translates the tracker's events and hands them to the partner's library, along with details of
 * the player, the app and the device. Events come in through `TrackEvent`, which holds them until
 * `Start` has run and refuses them while the partner is switched off. `Start` gives the library
 * its key, then reports what was held, then the device. `_has_started` never goes back to false,
 * so after a start `Disable` and `Enable` only close and open the way for events.
 */
#include "analytics/acquisition/partner.h"

#include <limits>
#include <string_view>
#include <utility>

#include "core/dispatchers/time_util.h"
#include "core/text/text.h"
#include "core/values/guid.h"
#include "engine/runtime/plain_text.h"
#include "telemetry/events/attribution_events.h"

namespace Qorvel::Metrics::UserAcquisition {

using Core::ToText;
using Qdk::Services::Track::QTrackAppsflyerDeviceTracking;

namespace {

// Shared by the table below and `Report`, which compares the translated name with it to decide
// whether the payment is told.
constexpr std::string_view Purchase = "af_purchase";

// The partner's words for the tracker's. All others are told as they are.

constexpr std::pair<std::string_view, std::string_view> EventNames[] = {
    {"AppOpen", "af_app_open"},
    {"Registration", "af_complete_registration"},
    {"FTUEComplete", "af_ftue_complete"},
    {"GameUpdated", "af_update"},
    {"Purchase", Purchase},
    {"PurchaseFailed", "af_purchase_failed"},
    {"PurchaseUnknown", "af_purchase_unknown"},
    {"PurchaseNotVerified", "af_purchase_not_verified"},
    {"Login", "af_login"},
    {"DAU", "af_dau"},
    {"TutorialComplete", "af_tutorial_completion"},
    {"LeveledUp", "af_level_achieved"}};

constexpr std::pair<std::string_view, std::string_view> ParameterNames[] = {
    {"registrar", "af_registration_method"},
    {"newLevel", "af_level"},
    {"tutorialIdentifier", "af_tutorial_id"}};

// Names and parameters are translated independently, so a parameter is renamed in whatever event
// it occurs. "LeveledUp" with newLevel=5 becomes "af_level_achieved" with af_level=5.
UAEvent Translate(UAEvent event) {
  for (const auto& [ours, theirs] : EventNames) {
    if (event.Name == ours) {
      event.Name = theirs;
      break;
    }
  }
  for (const auto& [ours, theirs] : ParameterNames) {
    // Taking the entry out keeps the old key from being sent too. A value already under the
    // partner's key is replaced.
    if (auto parameter = event.Parameters.extract(std::string(ours))) {
      event.Parameters.insert_or_assign(std::string(theirs), std::move(parameter.mapped()));
    }
  }
  return event;
}

}  // namespace

void Partner::SetSession(const SessionStartSettings& session) {
  _settings.GameID = session.GameID;
  _settings.GameBundleVersion = session.GameBundleVersion;
  _settings.Environment = session.Environment;
}

bool Partner::IsSwitchedOn(const Core::JsonUtil::JsonObject& switches) {
  // Only the word "false", in upper or lower case, switches it off.
  return Engine::InLowerCase(switches.GetString("appsflyer_enabled")) != "false";
}

void Partner::Start() {
  // The exchange has to come last: a call while switched off or without a key must not use up the
  // one start.
  if (!_is_enabled || _settings.DevKey.empty() || std::exchange(_has_started, true)) return;
  _parts.Library->SetUserId(Account());
  _parts.Library->SetDetails(Details());
  _parts.Library->Start({.key = _settings.DevKey,
                         .app_id = _settings.AppId,
                         .is_debug = _settings.IsDebug,
                         .on_link = _settings.DeeplinkEventHandler});
  // The loop walks a deque of its own, so a listener that calls `Disable`, which clears `_held`,
  // doesn't change what is being walked. `_has_started` is already true, so events that listeners
  // track go straight to `Report`.
  for (const UAEvent& event : std::exchange(_held, {})) {
    if (_is_enabled) Report(event);  // a listener may have switched it off
  }
  TellOfDevice();
}

void Partner::Enable() {
  // Only a change from off to on gets further. As the partner is on from the beginning, the first
  // `Enable` without a `Disable` before it does nothing.
  if (!std::exchange(_is_enabled, true) && Account()) Start();
}

void Partner::Disable() {
  _is_enabled = false;
  _held.clear();
}

bool Partner::TrackEvent(UAEvent event) {
  if (!_is_enabled) return false;
  // Translated before it is held, so the queue is already in the partner's words, which `Report`
  // relies on.
  event = Translate(std::move(event));
  if (_has_started) {
    Report(event);
  } else if (_held.size() <= _settings.MaxEventQueueSize) {
    _held.push_back(std::move(event));
  } else {
    return false;
  }
  return true;
}

void Partner::Report(const UAEvent& event) {
  // Both listeners get this same object, so its Guid links the two calls. Between them only
  // `Success` changes.
  UATrackEventInfo info{
      .EventName = event.Name, .UserData = Account(), .Guid = Core::Util::NewGuid()};
  _event_started.Call(info);
  Values values = event.Parameters;
  Values details = Details();
  if (event.Name == Purchase) {
    const auto& [currency, revenue, transaction] = event.Payment;
    values["af_currency"] = currency;
    values["af_revenue"] = ToText(revenue);
    // The transaction is told twice, as "af_receipt_id" among the values and "transaction_id"
    // among the details. Without one, both keys are left out.
    if (transaction) values["af_receipt_id"] = details["transaction_id"] = *transaction;
  }
  // Set anew for each event, since the account and the player may have changed since the start or
  // while the event was held.
  _parts.Library->SetUserId(info.UserData);
  _parts.Library->SetDetails(std::move(details));
  _parts.Library->Report(event.Name, std::move(values));
  info.Success = true;
  _event_ended.Call(info);
}

void Partner::TellOfDevice() {
  TrackEvent(
      {.Name = "DAU",
       .Parameters = {{"client_device_ts", ToText(Core::Util::TimeUtil::CurrentTimestamp())}}});
  TrackEvent({.Name = "appsflyer_device_tracking"});

  const auto& device = *_parts.Device;
  constexpr auto Unknown = Core::Platform::DeviceInfoConstants::UnknownValue;
  QTrackAppsflyerDeviceTracking event;
  event.DeviceId = device.GoogleAdvertisingId();
  event.DeviceIdType = QTrackAppsflyerDeviceTracking::EDeviceIdType::Gpsadid;
  // Falls back from one identifier to the next while the answer is unknown, and the type has to
  // change along with it. The last one is sent even if it is unknown too.
  if (event.DeviceId == Unknown) {
    event.DeviceId = device.AndroidId();
    event.DeviceIdType = QTrackAppsflyerDeviceTracking::EDeviceIdType::Aid;
  }
  if (event.DeviceId == Unknown) {
    event.DeviceId = device.DeviceUniqueIdentifier();
    event.DeviceIdType = QTrackAppsflyerDeviceTracking::EDeviceIdType::Duid;
  }
  event.OsVersion = device.OperatingSystem();
  event.Platform = ToText(device.Platform());
  event.AppVersion = _settings.GameBundleVersion;
  event.DeviceModel = device.DeviceModel();
  event.Afid = _parts.Library->DeviceId();
  _parts.Telemetry->Log(event);
}

Partner::Values Partner::Details() const {
  constexpr auto NoAppLoad = std::numeric_limits<std::int64_t>::min();
  // "qid" is there even without an account, then with no value, while "player_id" is left out
  // without a player. "dedup_id" is a new number at each call. Without an app load, the smallest
  // 64-bit integer takes its place.
  Values details{{"qid", Account()},
                 {"app_load_id", ToText(_parts.Telemetry->CurrentAppLoadId().value_or(NoAppLoad))},
                 {"game_id", _settings.GameID},
                 {"ua_sdk", CurrentVersion},
                 {"client_id", ToText(int{_parts.Device->ClientId()})},
                 {"dedup_id", ToText(Core::Util::NewNumber())},
                 {"environment", ToText(_settings.Environment)}};
  if (const auto player = _parts.Client->PlayerId()) details["player_id"] = player->ToString();
  return details;
}

std::optional<std::string> Partner::Account() const {
  // Read from the client at each call, so an account that signs in later is found by the next
  // event. A QID that `IsValidQID` refuses gives none.
  const auto session = _parts.Client->Session();
  const std::string account = session ? session->Qid.ToString() : "";
  return IsValidQID(account) ? std::optional(account) : std::nullopt;
}

}  // namespace Qorvel::Metrics::UserAcquisition
