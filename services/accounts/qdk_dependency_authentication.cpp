#include "services/accounts/qdk_dependency_authentication.h"

#include <algorithm>

#include "engine/device/local_social_login.h"
#include "engine/storage/configuration.h"
#include "engine/storage/folders.h"
#include "services/accounts/authentication_flow.h"
#include "services/accounts/login_channel_facebook.h"
#include "services/accounts/login_channel_tracked.h"
#include "services/accounts/migration_flow.h"

namespace Qorvel::Authentication {

using Facebook::LoginChannelFacebook;
using Facebook::LoginChannelFacebookSettings;
using Qdk::Services::Common::ServiceClient;
using Qdk::Services::Identity::IdentityService;
using Qdk::Services::Messaging::MessagingService;
using Qdk::Services::Track::LogCount;
using Qdk::Services::Track::Taxonomy;

namespace {

template <class Store>
std::shared_ptr<Store> MakeStore(Core::Qdk::Initializer& services) {
  return std::make_shared<Store>(services.Get<SecretPreferences>(),
                                 services.Get<ServiceClient>()->Settings().QorvelAppId);
}

/// The same channels, with a count for what they do.
LoginChannels Tracked(LoginChannels channels,
                      const std::shared_ptr<AuthenticationFlowTracking>& tracking) {
  for (auto& channel : channels) {
    channel = std::make_shared<LoginChannelTracked>(channel, tracking);
  }
  return channels;
}

}  // namespace

void QdkDependencyAuthentication::Init(Core::Qdk::Builder& builder) {
  builder.Set<AuthenticationFlowSettings>(AuthenticationFlowSettings());
  builder.Set<LoginChannels>(LoginChannels());
  builder.Set<LogCount>(LogCount([](const std::string&, std::int64_t, const Taxonomy&) {}));
  builder.SetFactory<SecretPreferences>([](Core::Qdk::Initializer& services) {
    return std::make_shared<SecretPreferences>(services.Get<Core::Util::Preferences>(),
                                               Engine::DataFolder() / "device.key");
  });
  builder.SetFactory<AccountStore>(MakeStore<AccountStore>);
  builder.SetFactory<SsoTokenStore>(MakeStore<SsoTokenStore>);
  builder.SetFactory<AuthenticationFlowTracking>([](Core::Qdk::Initializer& services) {
    return std::make_shared<AuthenticationFlowTracking>(*services.Get<LogCount>());
  });
  builder.SetFactory<IdentityService>([](Core::Qdk::Initializer& services) {
    return std::make_shared<IdentityService>(services.Get<ServiceClient>());
  });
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
  builder.SetFactory<Engine::SocialLogin>([](Core::Qdk::Initializer&) {
    const auto player = Engine::Configuration::Current().Get("social.player");
    return player ? std::make_shared<Engine::LocalSocialLogin>(*player)
                  : std::make_shared<Engine::LocalSocialLogin>();
  });
  builder.AddDecorator<LoginChannels>(
      [](Core::Qdk::Initializer& services, std::shared_ptr<LoginChannels> channels) {
        const auto is_facebook = [](const auto& channel) {
          return channel->AuthenticationMethod() == LoginChannelBase::Method::Facebook;
        };
        if (std::ranges::none_of(*channels, is_facebook)) {
          channels->push_back(std::make_shared<LoginChannelFacebook>(
              services.Get<Engine::SocialLogin>(), *services.Get<LoginChannelFacebookSettings>()));
        }
        return channels;
      });
}

}  // namespace Qorvel::Authentication
