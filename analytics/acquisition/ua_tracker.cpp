#include "analytics/acquisition/ua_tracker.h"

#include <chrono>
#include <utility>

#include "core/dispatchers/time_util.h"
#include "core/json/json.h"
#include "core/text/text.h"
#include "engine/runtime/plain_text.h"
#include "engine/runtime/waits.h"
#include "telemetry/events/attribution_events.h"

namespace Qorvel::Metrics::UserAcquisition {

using namespace std::chrono_literals;
using Core::ToText;
using Core::JsonUtil::JsonObject;
using Core::JsonUtil::Json::Deserialize;
using Core::JsonUtil::Json::Serialize;
using Engine::Task;
using Qdk::Services::Track::AppLoadIds;
using Qdk::Services::Track::QTrackAppsflyerDeviceTracking;

namespace {

constexpr auto PackageVersion = "7.0.1";
constexpr auto GameVersionKey = "UASDK_BundleVersion";
constexpr auto SwitchKey = "UA_MMP_Toggle_Config";

}  // namespace

UATracker::UATracker(Parts parts, Core::QdkSettings app, std::string partner_key)
    : _parts(std::move(parts)), _app(std::move(app)), _partner_key(std::move(partner_key)) {}

void UATracker::Dispose() {
  _state = State::Off;
  _held.clear();
}

void UATracker::StartTrackingSession() {
  _has_session = true;
  StartWhenReady();
}

void UATracker::Enable() {
  _is_enabled = true;
  StartWhenReady();
}

void UATracker::TrackAppOpen() {
  Tell("af_app_open", {{"UASDKVersion", PackageVersion}});
}

void UATracker::OnRegistration(Core::Util::Snid network) {
  Tell("af_complete_registration", {{"af_registration_method", network.ToString()}});
}

void UATracker::OnTutorialCompleted(const std::string& tutorial) {
  Tell("af_tutorial_completion", {{"af_tutorial_id", tutorial}});
}

void UATracker::OnLeveledUp(const std::string& level) {
  Tell("af_level_achieved", {{"af_level", level}});
}

void UATracker::TrackPurchase(const Payments::CompletedPurchase& purchase) {
  if (!purchase.Item) return;
  std::string currency = purchase.Item->Currency;
  Core::Util::Decimal price = purchase.Item->PriceAmount;
  // The store doesn't know the price, so the one in the game's catalogue counts.
  if (Engine::InUpperCase(currency) == "XXX" && purchase.Item->CatalogInfo) {
    currency = "USD";
    price = purchase.Item->CatalogInfo->UsdAmount;
  }
  if (currency.empty() || price == Core::Util::Decimal()) return;
  Tell("af_purchase",
       {{"af_currency", currency},
        {"af_revenue", ToText(price.ToDouble())},
        {"af_receipt_id", purchase.TransactionId}},
       purchase.TransactionId);
}

Task<> UATracker::StartWhenReady() {
  if (_state != State::Waiting || !_has_session || !_is_enabled) co_return;
  _state = State::Asking;
  const auto self = shared_from_this();
  Switches switches;
  for (Engine::Seconds wait = 1s;; wait *= 2) {
    switches = co_await AskForSwitches();
    if (_state != State::Asking) co_return;  // the game has ended meanwhile
    if (!switches.empty() || wait > 4s) break;
    co_await Engine::UnscaledDelay(wait);
  }
  if (IsSwitchedOn(switches)) {
    StartPartner();
  } else {
    Dispose();
  }
  TellOfUpdate();
}

Task<UATracker::Switches> UATracker::AskForSwitches() const {
  constexpr auto Experiment = "all_games_mmp_config";
  const auto answer = (co_await _parts.Experiments->Assignments({Experiment})).SuccessOrDefault();
  const auto found = answer.find(Experiment);
  if (found == answer.end()) co_return Switches();
  co_return found->second.SuccessOrDefault().Variables;
}

bool UATracker::IsSwitchedOn(const Switches& news) {
  if (!news.empty()) {
    _parts.Preferences->SetString(SwitchKey, Serialize(news));
    _parts.Preferences->Save();
  }
  const auto last = Deserialize(_parts.Preferences->GetString(SwitchKey));
  const auto* switches = last.As<JsonObject>();
  return !switches || Engine::InLowerCase(switches->GetString("appsflyer_enabled")) != "false";
}

void UATracker::StartPartner() {
  _parts.Partner->SetUserId(Account());
  _parts.Partner->SetDetails(Details());
  _parts.Partner->Start(_partner_key);
  _state = State::Started;
  for (Event& event : std::exchange(_held, {})) Report(std::move(event));
  TellOfDevice();
  TrackAppOpen();
}

void UATracker::TellOfDevice() {
  Tell("af_dau", {{"client_device_ts", ToText(Core::Util::TimeUtil::CurrentTimestamp())}});
  Tell("appsflyer_device_tracking");

  const auto& device = *_parts.Device;
  constexpr auto Unknown = Core::Platform::DeviceInfoConstants::UnknownValue;
  QTrackAppsflyerDeviceTracking event;
  event.DeviceId = device.GoogleAdvertisingId();
  event.DeviceIdType = QTrackAppsflyerDeviceTracking::EDeviceIdType::Gpsadid;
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
  event.AppVersion = _app.AppVersion;
  event.DeviceModel = device.DeviceModel();
  event.Afid = _parts.Partner->DeviceId();
  _parts.Telemetry->Log(event);
}

void UATracker::TellOfUpdate() {
  const std::string last = _parts.Preferences->GetString(GameVersionKey);
  if (last == _app.AppVersion) return;
  if (!last.empty()) Tell("af_update");
  _parts.Preferences->SetString(GameVersionKey, _app.AppVersion);
  _parts.Preferences->Save();
}

void UATracker::Tell(std::string name, Values values, std::optional<std::string> transaction) {
  constexpr std::size_t MostHeld = 501;
  Event event{std::move(name), std::move(values), std::move(transaction)};
  if (_state == State::Started) {
    Report(std::move(event));
  } else if (_state != State::Off && _held.size() < MostHeld) {
    _held.push_back(std::move(event));
  }
}

void UATracker::Report(Event event) {
  Values details = Details();
  if (event.Transaction) details["transaction_id"] = *event.Transaction;
  _parts.Partner->SetDetails(std::move(details));
  _parts.Partner->Report(std::move(event.Name), std::move(event.Data));
}

UATracker::Values UATracker::Details() const {
  Values details{{"app_load_id", ToText(_parts.Telemetry->CurrentAppLoadId())},
                 {"game_id", _app.AppId},
                 {"ua_sdk", PackageVersion},
                 {"client_id", ToText(int{_parts.Device->ClientId()})},
                 {"dedup_id", ToText(AppLoadIds::Generate(false))},
                 {"environment", "Sandbox"}};
  if (const auto account = Account()) details["qid"] = *account;
  if (const auto player = _parts.Client->PlayerId()) details["player_id"] = player->ToString();
  return details;
}

std::optional<std::string> UATracker::Account() const {
  const auto session = _parts.Client->Session();
  if (!session) return {};
  const std::int64_t kind = session->Qid.Value() / 10'000'000'000;
  if (kind < 2 || kind == 5 || kind == 6 || kind > 9999) return {};
  return session->Qid.ToString();
}

}  // namespace Qorvel::Metrics::UserAcquisition
