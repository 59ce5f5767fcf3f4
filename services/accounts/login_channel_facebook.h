#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/device/social_login.h"
#include "services/accounts/login_channel_base.h"

namespace Qorvel::Authentication::Facebook {

struct LoginChannelFacebookSettings {
  std::string FacebookAppId;
  std::vector<std::string> FacebookPermissions = {"email"};
};

/// Gets the access token of the social network, from a `FacebookWrapper` or the game's own.
class LoginChannelFacebook final : public LoginChannelBase {
 public:
  LoginChannelFacebook(std::shared_ptr<Engine::SocialLogin> network,
                       LoginChannelFacebookSettings settings)
      : _network(std::move(network)), _settings(std::move(settings)) {}

  Method AuthenticationMethod() const override { return Method::Facebook; }
  bool SupportsFrictionless() const override { return true; }
  Engine::Task<bool> IsAuthenticated() override;

  Engine::Task<Credentials> Login() override;
  Engine::Task<Credentials> LoginFrictionless() override;
  /// Waits up to a second for the network to log out.
  Engine::Task<Core::Util::Result<LoginChannelErrorInfo>> Logout() override;

 private:
  const std::shared_ptr<Engine::SocialLogin> _network;
  const LoginChannelFacebookSettings _settings;
};

}  // namespace Qorvel::Authentication::Facebook
