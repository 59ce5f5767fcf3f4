/*
 * Builds the container from which the game takes its services, then reports the start of the app
 * to analytics. `BuildServices` registers the packages, adds the game's own settings and factories
 * to the builder, and builds. The factories take what they depend on from the initializer that
 * they are handed. `Connections` and the `CrashRecord` come in through `Engine::current`, and
 * either may be absent.
 */
#include "app/package_provider.h"

#include <chrono>
#include <memory>
#include <utility>

#include "analytics/acquisition/qdk_dependency_user_acquisition.h"
#include "analytics/analytics_service.h"
#include "app/connections.h"
#include "app/environment.h"
#include "core/container/qdk_builder.h"
#include "core/device/device_info_base.h"
#include "core/device/release_info.h"
#include "core/packages/qdk_dependency_custom_coroutines.h"
#include "core/text/text.h"
#include "core/web/net_settings.h"
#include "engine/device/crash_record.h"
#include "engine/device/local_push_notifications.h"
#include "engine/device/local_social_login.h"
#include "engine/storage/configuration.h"
#include "framework/adapters/engine_version.h"
#include "framework/adapters/facebook_service.h"
#include "framework/adapters/one_signal_notifications.h"
#include "framework/adapters/track_system.h"
#include "framework/display/graphics_facts.h"
#include "framework/log/qtr_logger.h"
#include "game/shell/store_window.h"
#include "purchases/catalog/purchase_settings.h"
#include "services/accounts/login_channel_facebook.h"
#include "services/services_settings.h"

namespace Glintara {

using namespace std::chrono_literals;
using Engine::Configuration;
using Engine::LocalBilling;
using Engine::SocialLogin;
using Qorvel::Authentication::AuthenticationFlowSettings;
using Qorvel::Authentication::Facebook::LoginChannelFacebookSettings;
using Qorvel::Core::Qdk;
using Qorvel::Core::ToText;
using Qorvel::Core::Net::NetSettings;
using Qorvel::Core::Platform::DeviceInfoBase;
using Qorvel::Metrics::Analytics::AnalyticsService;
using Qorvel::Metrics::Analytics::AnalyticsSettings;
using Qorvel::Payments::PurchaseSettings;
using Qorvel::Qdk::Services::Common::ServicesSettings;
using Qorvel::Qdk::Services::Track::BatchedTrackService;
using Qtr::Build::GameVersion;
using Qtr::Notifications::Remote::OneSignalNotifications;
using Qtr::Systems::Authentication::FacebookService;
using Qtr::Systems::Authentication::QisAuthenticationCallbacks;
using Qtr::Tracking::TrackSystem;
using Qtr::Tracking::TrackSystemBase;

namespace {

/// All packages that the game uses.
struct QdkDependency
    : Qdk::Dependency<Qorvel::Core::QdkDependencyCoreUtilEngine,
                      Qorvel::Core::Net::QdkDependencyCoreNetEngine,
                      Qorvel::Core::Platform::QdkDependencyCorePlatform,
                      Qorvel::Core::CustomCoroutines::QdkDependencyCustomCoroutines,
                      Qorvel::Metrics::UserAcquisition::QdkDependencyUserAcquisition,
                      Qorvel::Authentication::QdkDependencyAuthenticationFacebook> {
  // Empty, because the game's own additions need the version and are made in `BuildServices`.
  static void Init(Qdk::Builder&) {}
};

// The attributes are all text, so the client id is cast to its number first and then written out:
// an id with the value 3 would become "3".
AuthenticationFlowSettings AccountSettings(const DeviceInfoBase& device,
                                           const std::string& game_version) {
  return {.Locale = device.LocaleCode(),
          .DisableSso = true,
          .CustomAttributes = {{"request.client.appversion", game_version},
                               {"request.client.client_id",
                                ToText(static_cast<int>(device.ClientId()))},
                               {"request.client.platform", ToText(device.Platform())},
                               {"request.client.disableCaptcha", "true"}},
          .AuthFlowCallbacks = std::make_shared<QisAuthenticationCallbacks>()};
}

// Unlike the push service, the social network is set up even if the configuration has no id for
// it.
void AddSocialNetwork(Qdk::Builder& builder) {
  const std::string app_id = Configuration::Current().Get("social.app-id").value_or("");
  builder.Set<LoginChannelFacebookSettings>(LoginChannelFacebookSettings{
      .FacebookAppId = app_id, .FacebookPermissions = {"public_profile", "user_friends"}});
  // The id is captured by value, since the factory can run after this function has returned. The
  // player's name is read from the configuration only when the service is made.
  builder.SetFactory<FacebookService>([app_id](Qdk::Initializer&) {
    return std::make_shared<FacebookService>(
        std::make_shared<Engine::LocalSocialLogin>(Configuration::Current().Get("social.player")),
        app_id);
  });
  // Leads to the `FacebookService` of the container instead of making another one, so that both
  // types stand for the same login.
  builder.SetFactory<SocialLogin>(
      [](Qdk::Initializer& services) { return services.Get<FacebookService>(); });
}

/// Without an id of the push service, there are none.
void AddPushNotifications(Qdk::Builder& builder) {
  const auto app_id = Configuration::Current().Get("push.app-id");
  if (!app_id) return;
  // The factory is registered only when there is an id, which is why it can use `*app_id` without
  // a check.
  builder.SetFactory<OneSignalNotifications>([app_id](Qdk::Initializer& services) {
    return std::make_shared<OneSignalNotifications>(
        std::make_shared<Engine::LocalPushNotifications>(), *app_id,
        services.Get<TrackSystemBase>(), services.Get<Qorvel::Core::Util::Preferences>());
  });
}

/// Changes some of the settings that a package has by itself.
template <class Settings>
void Change(Qdk::Builder& builder, auto change) {
  // The settings are changed in place and handed on, so fields that `change` doesn't touch keep
  // the package's values; a `Set` would replace them all. `change` is copied into the decorator
  // and must not refer to locals of the caller.
  builder.AddDecorator<Settings>([change](Qdk::Initializer&, std::shared_ptr<Settings> settings) {
    change(*settings);
    return settings;
  });
}

Qdk BuildServices(const GameVersion& version) {
  const std::string game_version = version.Version();
  Qdk::Builder builder({.AppId = AppId(CurrentEnvironment()), .AppVersion = game_version});
  builder.Register<QdkDependency>();
  // Whoever wants other connections has to make them current before the `PackageProvider` is
  // constructed, as they are looked up only here.
  if (const Connections* connections = Engine::current<Connections>) {
    builder.Set<Engine::Http>(connections->web);
    builder.Set<Qorvel::Core::Net::TransportFactoryBase>(connections->game_server);
  }
  builder.SetFactory<Engine::NativeDevice>([](Qdk::Initializer&) {
    const auto device = std::make_shared<Engine::LocalDevice>();
    // Added before the device is handed out, so that no service sees it without these facts.
    Qtr::Utils::AddGraphicsFacts(*device);
    return device;
  });
  // The net and the online services have separate timeouts. Both are set to 30 seconds; a change
  // to one doesn't reach the other.
  Change<NetSettings>(builder, [](auto& net) { net.DefaultTimeoutTimeSpan = 30s; });
  Change<ServicesSettings>(builder, [](auto& maker) { maker.ServiceTimeoutTimeSpan = 30s; });
  Change<AnalyticsSettings>(
      builder, [](auto& analytics) { analytics.EngineVersion = Qtr::Utils::EngineVersion(); });
  Change<PurchaseSettings>(builder, [](auto& purchases) {
    purchases.Validation = {100, 3s, 1.5, 15s};  // somebody may be waiting in the shop
  });
  // A factory and not a plain `Set`, because the settings describe the device, which has to come
  // from the container.
  builder.SetFactory<AuthenticationFlowSettings>([game_version](Qdk::Initializer& services) {
    return AccountSettings(*services.Get<DeviceInfoBase>(), game_version);
  });
  AddSocialNetwork(builder);

  // The build number is copied, as `version` is only a reference and may be gone when the factory
  // runs. The session id is passed as a function, so that the track system gets the one of the
  // moment at which it asks.
  builder.SetFactory<TrackSystemBase>(
      [build_number = version.BuildNumber()](Qdk::Initializer& services) {
        return std::make_shared<TrackSystem>(
            build_number,
            [analytics = services.Get<AnalyticsService>()] { return analytics->SessionId(); },
            services.Get<BatchedTrackService>(),
            services.Get<Qorvel::Authentication::AuthenticationFlow>(),
            services.Get<Qorvel::Core::Util::IHeartBeat>(), services.Get<DeviceInfoBase>());
      });

  // The explicit type matters: it is the key under which the container keeps the function.
  builder.Set<LocalBilling::AskPlayer>(LocalBilling::AskPlayer(Views::Popup::StoreWindow::Ask));

  AddPushNotifications(builder);
  return builder.Build();
}

}  // namespace

// `services` is declared before `authentication`, which is made from it. Both are ready when this
// body runs.
PackageProvider::PackageProvider(const GameVersion& version) : services(BuildServices(version)) {
  Qtr::Systems::Logging::QtrLogger::Info(Qorvel::Core::Format(
      "[PackageProvider] QDK {0} initialized with AppID: {1}",
      Qorvel::Core::ReleaseInfo().QdkVersion(), services.Get<Qorvel::Core::QdkSettings>()->AppId));
  const auto analytics = services.Get<AnalyticsService>();
  // The crash is reported ahead of the new start, and with the version in its record, since the
  // game may have been updated in between. The reason is the first line of the text, the stack
  // follows.
  if (const Engine::CrashRecord* crash = Engine::current<const Engine::CrashRecord>) {
    analytics->OnCrash(crash->reason + '\n' + crash->stack, crash->version);
  }
  analytics->OnAppStarted();
}

}  // namespace Glintara
