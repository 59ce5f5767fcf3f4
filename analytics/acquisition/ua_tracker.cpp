/*
 * Passes on what players do to one attribution partner, and decides when that partner starts. The
 * public reports build an event and hand it to Track, which refuses it once the tracker is
 * disposed. StartTrackingSession and Enable each set a flag and then try StartWhenReady. With both
 * flags set, that asks the experiment and either starts the partner or lets go of it for the rest
 * of the tracker's life. The preferences carry the experiment's last answer and the game's version
 * from one launch to the next.
 */
#include "analytics/acquisition/ua_tracker.h"

#include <map>

#include "core/json/json.h"
#include "core/results/multi_preconditions.h"
#include "engine/runtime/plain_text.h"

namespace Qorvel::Metrics::UserAcquisition {

using Core::ErrorHandling::MultiPreconditions;
using Core::ErrorHandling::Preconditions;
using Core::JsonUtil::JsonObject;
using Core::JsonUtil::Json::Deserialize;
using Core::JsonUtil::Json::Serialize;
using Core::Util::Fail;
using Engine::Task;

namespace {

constexpr auto GameVersionKey = "UASDK_BundleVersion";
constexpr auto SwitchesKey = "UA_MMP_Toggle_Config";

using SwitchesResult = Core::Util::Result<std::map<std::string, std::string>, std::string>;

// Three things count as a failure, and their messages share one prefix: the request failed, the
// answer lacks the experiment, or its entry holds no successful assignment. Switches retries them
// all alike.
Task<SwitchesResult> AskForSwitches(std::shared_ptr<Qdk::Services::KVQ::KVQService> experiments) {
  constexpr auto Experiment = "all_games_mmp_config";
  const auto answer = co_await experiments->Assignments({Experiment});
  if (!answer.IsSuccessful()) {
    co_return Fail(
        Core::Format("ParseMMPToggleConfigResultFromKVQResults {0}", *answer.ErrorInfo()), {},
        answer.ErrorInfo());
  }
  const auto found = answer.SuccessValue().find(Experiment);
  if (found == answer.SuccessValue().end()) {
    co_return Fail("ParseMMPToggleConfigResultFromKVQResults missing experiment");
  }
  const auto assignment =
      CO_TRY_AS(std::string("ParseMMPToggleConfigResultFromKVQResults assignmentResult is null or "
                            "assignmentResult is not successful"),
                found->second);
  co_return assignment.Variables;
}

}  // namespace

UATracker::UATracker(Parts parts, UATrackerSettings settings)
    : _partner(std::move(parts.Partner)),
      _experiments(std::move(parts.Experiments)),
      _preferences(std::move(parts.Preferences)),
      _settings(std::move(settings)) {}

void UATracker::Dispose() {
  if (_partner) _partner->Disable();
  _is_disposed = true;
  _current.reset();
}

bool UATracker::IsUsable() const {
  return Preconditions::False(_is_disposed, "disposed");
}

bool UATracker::StartTrackingSession() {
  if (!IsUsable()) return false;
  _has_session = true;
  StartWhenReady();
  return true;
}

bool UATracker::StartTrackingSession(const SessionStartSettings& session) {
  // The check comes before any change, so a refused session leaves the settings, the partner and
  // _has_session as they were. The version must be in place before the session starts, because
  // TellOfUpdate may read it during that very call.
  if (!IsUsable() || !session.Check()) return false;
  _settings.GameBundleVersion = session.GameBundleVersion;
  if (_partner) _partner->SetSession(session);
  return StartTrackingSession();
}

bool UATracker::Enable() {
  if (!IsUsable()) return false;
  _is_enabled = true;
  if (_partner) _partner->Enable();
  StartWhenReady();
  return true;
}

bool UATracker::Disable() {
  if (!IsUsable()) return false;
  _is_enabled = false;
  if (_partner) _partner->Disable();
  return true;
}

bool UATracker::OnApplicationResumed() {
  return Track({"AppOpen", {{"UASDKVersion", CurrentVersion}}});
}

bool UATracker::OnRegistration(Core::Util::Snid network) {
  return Track({"Registration", {{"registrar", network.ToString()}}});
}

bool UATracker::OnTutorialCompleted(const std::string& tutorial, Values more) {
  // Replaces an entry of the same name that the caller may have put into the values.
  more["tutorialIdentifier"] = tutorial;
  return Track({"TutorialComplete", std::move(more)});
}

bool UATracker::OnLeveledUp(const std::string& level) {
  return Track({"LeveledUp", {{"newLevel", level}}});
}

bool UATracker::TrackPurchase(const Payment& payment) {
  MultiPreconditions checks;
  checks.False(_is_disposed, "disposed");
  checks.NotNullOrEmpty(payment.Currency, "currencyCode");
  // Zero alone is refused. A negative amount such as -1.09 passes.
  checks.True(payment.Revenue != 0, "revenue != 0.0");
  return checks.IsSuccessful() && Track({"Purchase", {}, payment});
}

bool UATracker::TrackPurchase(const std::string& transaction_id) {
  return Track({"Purchase", {}, {.TransactionId = transaction_id}});
}

bool UATracker::TrackPurchase(const Payments::CompletedPurchase& purchase) {
  if (_purchases.contains(purchase.TransactionId)) return true;
  if (!purchase.Item) return false;
  std::string currency = purchase.Item->Currency;
  Core::Util::Decimal price = purchase.Item->PriceAmount;
  // The store doesn't know the price, so the one in the game's catalogue counts.
  if (Engine::InUpperCase(currency) == "XXX" && purchase.Item->CatalogInfo) {
    currency = "USD";
    price = purchase.Item->CatalogInfo->UsdAmount;
  }
  if (!TrackPurchase(Payment{currency, price.ToDouble(), purchase.TransactionId})) return false;
  // Remembered after the report was accepted, so a refused purchase can be reported again under
  // the same transaction.
  _purchases.insert(purchase.TransactionId);
  return true;
}

bool UATracker::HasEventDefinition(const std::string& name) const {
  return IsUsable() && Preconditions::NotNullOrEmpty(name, "eventName") &&
         (!_partner || _partner->IsEnabled());
}

bool UATracker::Track(UAEvent event) {
  if (!IsUsable() || !Preconditions::NotNullOrEmpty(event.Name, "eventName")) return false;
  return !_partner || _partner->TrackEvent(std::move(event));
}

Task<> UATracker::StartWhenReady() {
  if (_state != State::Waiting || !_has_session || !_is_enabled) co_return;
  // Leaves Waiting before the experiment is asked. A further Enable or StartTrackingSession during
  // the wait then returns at the top instead of asking a second time.
  _state = State::Asking;
  // Keeps the tracker alive across the wait, even if its owner lets go of it. The tracker must
  // therefore be owned by a shared_ptr.
  const auto self = shared_from_this();
  if (_partner && _experiments && !Partner::IsSwitchedOn(co_await Switches())) {
    // With the pointer gone, a later Enable has nothing to switch on again, and reports succeed
    // without being sent.
    _partner->Disable();
    _partner.reset();
  }
  if (_is_disposed) co_return;
  if (!_is_enabled) {  // `Disable` was called meanwhile, and `Enable` will come back to this
    _state = State::Waiting;
    co_return;
  }
  _state = State::Started;
  if (_partner) _partner->Start();
  OnApplicationResumed();
  TellOfUpdate();
}

Task<JsonObject> UATracker::Switches() const {
  Core::Tasks::RetryHelper<SwitchesResult> attempts(
      [experiments = _experiments] { return AskForSwitches(experiments); },
      _settings.MMPToggleConfigRetry);
  const auto news = co_await attempts.RunTask();
  if (news.IsSuccessful()) {
    _preferences->SetString(SwitchesKey, Serialize(news.SuccessValue()));
    _preferences->Save();
  }
  // Reads the saved text after success and failure alike, so a fresh answer and an old one take
  // the same path. If no object can be read from it, the result is an empty one.
  const auto last = Deserialize(_preferences->GetString(SwitchesKey));
  const auto* switches = last.As<JsonObject>();
  co_return switches ? *switches : JsonObject();
}

void UATracker::TellOfUpdate() {
  const std::string& version = _settings.GameBundleVersion;
  const std::string last = _preferences->GetString(GameVersionKey);
  if (version.empty() || last == version) return;
  // Without a saved version there is nothing to compare with, so the version is noted and no
  // update is reported.
  if (!last.empty()) OnGameUpdated();
  _preferences->SetString(GameVersionKey, version);
  _preferences->Save();
}

}  // namespace Qorvel::Metrics::UserAcquisition
