/*
 * Puts the tracker, its settings, the conversion values and the listeners into the container,
 * provided that the configuration has a key for the partner. The factories fetch what they need
 * from the container, so the tracker's brings together the partner, the experiments and the
 * preferences. Afterwards `Listening` carries events from the client, purchases, authentication
 * and analytics to the tracker, which passes them on.
 */
#include "analytics/acquisition/qdk_dependency_user_acquisition.h"

#include "analytics/acquisition/conversion_values.h"
#include "analytics/acquisition/tracker.h"
#include "analytics/analytics_service.h"
#include "analytics/read_settings.h"
#include "core/dispatchers/application_lifecycle.h"
#include "core/text/text.h"
#include "engine/device/local_attribution.h"
#include "engine/storage/configuration.h"
#include "services/accounts/authentication_flow.h"

namespace Qorvel::Metrics::UserAcquisition {

using Authentication::AuthenticationFlow;
using Core::Qdk;
using Payments::CompletedPurchase;
using Payments::InAppPurchaser;
using Qorvel::Qdk::Services::Common::ServiceClient;
using Qorvel::Qdk::Services::KVQ::KVQService;
using Qorvel::Qdk::Services::Track::BatchedTrackService;

namespace {

/// Keeps the tracker listening to what other packages do.
struct Listening {
  // Filled by `Listen`. The subscriptions hang on these handles, so they must be kept for as long
  // as the tracker should hear anything.
  Engine::Lifetime Handles;
};

/// The parameters of the action, under the keys "key0", "key1" and so on.
UATracker::Values ValuesOf(const Analytics::GameAction& action) {
  UATracker::Values values;
  // An action with the parameters "row" and "blue" gives key0=row and key1=blue; one without
  // parameters gives no values.
  for (std::size_t i = 0; i < action.Parameters.size(); ++i) {
    values["key" + std::to_string(i)] = action.Parameters[i];
  }
  return values;
}

// Each listener holds a shared pointer to the tracker, which therefore lives at least as long as
// they do.
Listening Listen(const std::shared_ptr<UATracker>& tracker, Qdk::Initializer& services) {
  Listening listening;
  Engine::Lifetime& handles = listening.Handles;
  // The session begins when the client is ready, not when the container makes the tracker.
  handles += services.Get<ServiceClient>()->OnReady([tracker] { tracker->StartTrackingSession(); });
  // Called for pausing and for resuming alike; only the latter, with false, concerns the tracker.
  handles += services.Get<Core::Util::ApplicationLifecycle>()->OnPaused([tracker](bool is_paused) {
    if (!is_paused) tracker->OnApplicationResumed();
  });
  handles += services.Get<InAppPurchaser>()->OnPurchaseCompleted(
      [tracker](const CompletedPurchase& purchase) { tracker->TrackPurchase(purchase); });
  handles += services.Get<AuthenticationFlow>()->OnAttached(
      [tracker](auto method) { tracker->OnRegistration(ToSnid(method)); });

  auto& hooks = services.Get<Analytics::AnalyticsService>()->Hooks();
  handles += hooks.On<Analytics::UserAuthenticated>([tracker](auto&) { tracker->TrackLogin(); });
  handles += hooks.On<Analytics::LevelUp>(
      [tracker](const Analytics::LevelUp& up) { tracker->OnLeveledUp(up.Level); });
  handles += hooks.On<Analytics::FtueCompleted>([tracker](auto&) { tracker->OnFTUECompleted(); });
  handles += hooks.On<Analytics::TutorialCompleted>(
      [tracker](const Analytics::TutorialCompleted& tutorial) {
        tracker->OnTutorialCompleted(tutorial.TutorialName);
      });
  handles += hooks.On<Analytics::GameAction>([tracker](const Analytics::GameAction& action) {
    tracker->TrackCustomEvent(action.Action, ValuesOf(action));
  });
  return listening;
}

}  // namespace

void QdkDependencyUserAcquisition::Init(Qdk::Builder& builder) {
  const auto key = Engine::Configuration::Current().Get("attribution.key");
  // Checked before anything is registered, so without a key the container gets neither tracker nor
  // conversion values from here.
  if (!key) return;
  builder.Set<Engine::Attribution>(std::make_shared<Engine::LocalAttribution>());
  // The key is captured by copy, because the factory may run after `Init` has returned.
  builder.SetFactory<UATrackerSettings>([key](Qdk::Initializer& services) {
    const auto app = services.Get<Core::QdkSettings>();
    UATrackerSettings settings{
        .DevKey = *key, .GameID = app->AppId, .GameBundleVersion = app->AppVersion};
    // Comes after the defaults above, so that entries under "attribution" are read into settings
    // that already hold the key and the app's own values.
    ReadSettings(Engine::Configuration::Current(), "attribution", settings);
    return settings;
  });
  builder.SetFactory<UATracker>([](Qdk::Initializer& services) {
    // Ends a tracker that a game made with `Tracker::Initialize` before the container was built.
    // If there is none, this changes nothing.
    Tracker::TearDown();  // the container's takes its place
    const auto settings = services.Get<UATrackerSettings>();
    // The partner keeps its own copy of the settings, so its `SetSession` doesn't alter those in
    // the container.
    const auto partner = std::make_shared<Partner>(
        Partner::Parts{.Library = services.Get<Engine::Attribution>(),
                       .Telemetry = services.Get<BatchedTrackService>(),
                       .Client = services.Get<ServiceClient>(),
                       .Device = services.Get<Core::Platform::DeviceInfoBase>()},
        *settings);
    return std::make_shared<UATracker>(
        UATracker::Parts{.Partner = partner,
                         .Experiments = services.Get<KVQService>(),
                         .Preferences = services.Get<Core::Util::Preferences>()},
        *settings);
  });
  builder.SetFactory<ConversionValues>([](Qdk::Initializer& services) {
    return std::make_shared<ConversionValues>(services.Get<KVQService>(),
                                              services.Get<Core::Platform::DeviceInfoBase>());
  });
  // The type is local to this file, so no other code can ask for it; the listeners are attached
  // when the container makes it.
  builder.SetFactory<Listening>([](Qdk::Initializer& services) {
    return std::make_shared<Listening>(Listen(services.Get<UATracker>(), services));
  });
}

}  // namespace Qorvel::Metrics::UserAcquisition
