/*
 * Registers everything that signing in needs with the service container. Plain defaults are set
 * first, and factories then build the rest from what they get out of the container.
 * `SecretPreferences` goes into the account store and, except on Android, into the token store.
 * These stores, the tracking, the services and the login channels meet in one
 * `AuthenticationFlowContext`, which both flows are made from. Facebook comes in two optional
 * steps: a decorator adds its channel to the list with a login that does nothing, and a further
 * dependency registers the login of the engine.
 */
#include "services/accounts/qdk_dependency_authentication.h"

#include <algorithm>

#include "core/dispatchers/application_lifecycle.h"
#include "engine/device/local_social_login.h"
#include "engine/storage/configuration.h"
#include "engine/storage/folders.h"
#include "services/accounts/authentication_flow.h"
#include "services/accounts/facebook_wrapper.h"
#include "services/accounts/facebook_wrapper_no_op.h"
#include "services/accounts/login_channel_facebook.h"
#include "services/accounts/login_channel_tracked.h"
#include "services/accounts/migration_flow.h"
#include "services/accounts/storage/local_shared_tokens.h"

namespace Qorvel::Authentication {

using Facebook::LoginChannelFacebook;
using Facebook::LoginChannelFacebookSettings;
using Qdk::Services::Common::ServiceClient;
using Qdk::Services::Identity::IdentityService;
using Qdk::Services::Messaging::MessagingService;
using Qdk::Services::Track::LogCount;
using Qdk::Services::Track::Taxonomy;

namespace {

/// Phones with the maker's library share it with the other games.
std::shared_ptr<SsoTokenStoreBase> MakeTokenStore(Core::Qdk::Initializer& services) {
  // This comes before the platform is looked at, so `DisableSso` wins everywhere. The plain base
  // class then serves as the store, and neither the shared tokens nor the preferences are asked
  // for.
  if (services.Get<AuthenticationFlowSettings>()->DisableSso) {
    return std::make_shared<SsoTokenStoreBase>();
  }
  const auto platform = services.Get<Core::Platform::DeviceInfoBase>()->Platform();
  // Android goes through `Engine::SharedTokens`. Every other platform keeps the tokens in the
  // secret preferences of this game, together with the app id from the settings of the service
  // client.
  if (platform == Core::Platform::Platform::Android) {
    return std::make_shared<SsoTokenStoreAndroid>(services.Get<Engine::SharedTokens>());
  }
  return std::make_shared<SsoTokenStorePreferences>(
      services.Get<SecretPreferences>(), services.Get<ServiceClient>()->Settings().QorvelAppId);
}

/// The same channels, with a count for what they do.
LoginChannels Tracked(LoginChannels channels,
                      const std::shared_ptr<AuthenticationFlowTracking>& tracking) {
  // `channels` is a copy of the list, so the loop replaces pointers in the copy, and the
  // registered list keeps its channels unwrapped. The channels themselves are shared, not copied.
  for (auto& channel : channels) {
    channel = std::make_shared<LoginChannelTracked>(channel, tracking);
  }
  return channels;
}

}  // namespace

void QdkDependencyAuthentication::Init(Core::Qdk::Builder& builder) {
  builder.Set<AuthenticationFlowSettings>(AuthenticationFlowSettings());
  builder.Set<LoginChannels>(LoginChannels());
  // A count that does nothing, so that the tracking is given a function it can call even in a game
  // without telemetry.
  builder.Set<LogCount>(LogCount([](const std::string&, std::int64_t, const Taxonomy&) {}));
  builder.SetFactory<SecretPreferences>([](Core::Qdk::Initializer& services) {
    const auto secrets = std::make_shared<SecretPreferences>(
        services.Get<Core::Util::Preferences>(), Engine::DataFolder() / "device.key");
    // The callback holds the secrets weakly. A shared pointer in it would keep them alive for as
    // long as the lifecycle keeps the callback. Once they are gone, a pause does nothing here.
    services.Get<Core::Util::ApplicationLifecycle>()
        ->OnPaused([weak = std::weak_ptr(secrets)](bool) {
          if (const auto self = weak.lock()) self->KeepKey();
        })
        .Release();  // it goes with the lifecycle
    return secrets;
  });
  // The app id becomes part of the name that the accounts are stored under, such as
  // `qorvel_accounts_v2_5000001`. With another id, the accounts stored before are not found.
  builder.SetFactory<AccountStore>([](Core::Qdk::Initializer& services) {
    return std::make_shared<AccountStore>(services.Get<SecretPreferences>(),
                                          services.Get<ServiceClient>()->Settings().QorvelAppId);
  });
  // The folder lies next to the data folder, not in it, so that games whose data folders are side
  // by side meet in one place: `/data/one` and `/data/two` both lead to `/data/qorvel`.
  builder.SetFactory<Engine::SharedTokens>([](Core::Qdk::Initializer&) {
    return std::make_shared<LocalSharedTokens>(Engine::DataFolder().parent_path() / "qorvel");
  });
  builder.SetFactory<SsoTokenStore>([](Core::Qdk::Initializer& services) {
    return std::make_shared<SsoTokenStore>(MakeTokenStore(services));
  });
  builder.SetFactory<AuthenticationFlowTracking>([](Core::Qdk::Initializer& services) {
    return std::make_shared<AuthenticationFlowTracking>(*services.Get<LogCount>());
  });
  builder.SetFactory<IdentityService>([](Core::Qdk::Initializer& services) {
    return std::make_shared<IdentityService>(services.Get<ServiceClient>());
  });
  // The channels are wrapped here, and not where they are registered, so that those added by a
  // decorator are counted too. They get the same tracking as the context.
  builder.SetFactory<AuthenticationFlowContext>([](Core::Qdk::Initializer& services) {
    const auto tracking = services.Get<AuthenticationFlowTracking>();
    return AuthenticationFlowContext{
        .Settings = *services.Get<AuthenticationFlowSettings>(),
        .AccountStore = services.Get<AccountStore>(),
        .SsoTokenStore = services.Get<SsoTokenStore>(),
        .Tracking = tracking,
        .IdentityService = services.Get<IdentityService>(),
        .MessagingService = services.Get<MessagingService>(),
        .ServiceClient = services.Get<ServiceClient>(),
        .LoginChannels = Tracked(*services.Get<LoginChannels>(), tracking)};
  });
  builder.SetFactory<AuthenticationFlow>([](Core::Qdk::Initializer& services) {
    return std::make_shared<AuthenticationFlow>(services.Get<AuthenticationFlowContext>());
  });
  builder.SetFactory<MigrationFlow>([](Core::Qdk::Initializer& services) {
    return std::make_shared<MigrationFlow>(services.Get<AuthenticationFlowContext>());
  });
}

void QdkDependencyAuthenticationFacebook::Init(Core::Qdk::Builder& builder) {
  builder.Set<LoginChannelFacebookSettings>(LoginChannelFacebookSettings());
  builder.SetFactory<Engine::SocialLogin>(
      [](Core::Qdk::Initializer&) { return std::make_shared<Facebook::FacebookWrapperNoOp>(); });
  builder.AddDecorator<LoginChannels>(
      [](Core::Qdk::Initializer& services, std::shared_ptr<LoginChannels> channels) {
        const auto is_facebook = [](const auto& channel) {
          return channel->AuthenticationMethod() == LoginChannelBase::Method::Facebook;
        };
        // A Facebook channel that is already in the list stays the only one: nothing is added, and
        // the method doesn't get a second channel. Other channels keep their places, since the new
        // one goes to the end.
        if (std::ranges::none_of(*channels, is_facebook)) {
          channels->push_back(std::make_shared<LoginChannelFacebook>(
              services.Get<Engine::SocialLogin>(), *services.Get<LoginChannelFacebookSettings>()));
        }
        return channels;
      });
}

// Registers the same type as the dependency it builds on, so that the Facebook channel gets a
// working login instead of the one that does nothing.
void QdkDependencyAuthenticationFacebookEngine::Init(Core::Qdk::Builder& builder) {
  builder.SetFactory<Engine::SocialLogin>([](Core::Qdk::Initializer&) {
    // The configuration is read when the factory runs, not in `Init`, so `social.player` has to be
    // set by then.
    return std::make_shared<Facebook::FacebookWrapper>(std::make_shared<Engine::LocalSocialLogin>(
        Engine::Configuration::Current().Get("social.player")));
  });
}

}  // namespace Qorvel::Authentication
