#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/device/social_login.h"
#include "engine/runtime/current.h"

namespace Qtr::Systems::Authentication {

/// The game's login at the social network. It is set up once, asks the player only when necessary,
/// and logs how that went.
class FacebookService final : public Engine::SocialLogin {
 public:
  static FacebookService& Current() { return *Engine::current<FacebookService>; }

  FacebookService(std::shared_ptr<Engine::SocialLogin> network, std::string app_id);

  /// The constructor has started the set-up already. This only waits for it.
  Engine::Task<> Init(std::string) override { return _init; }
  bool IsInitialized() const override { return _network->IsInitialized(); }
  bool IsLoggedIn() const override { return _network->IsLoggedIn(); }
  std::optional<AccessToken> CurrentAccessToken() const override {
    return _network->CurrentAccessToken();
  }

  /// Returns at once when the player is already logged in.
  Engine::Task<Result> Login(std::vector<std::string> permissions) override;
  Engine::Task<Result> RefreshAccessToken() override { return _network->RefreshAccessToken(); }
  /// Never throws.
  void Logout() override;

  bool HasPermission(std::string_view name) const;
  /// Asks a player who is logged in for more permissions.
  Engine::Task<Result> GetReadPermission(std::vector<std::string> permissions);

 private:
  const std::shared_ptr<Engine::SocialLogin> _network;
  const Engine::Task<> _init;
  Engine::MakeCurrent<FacebookService> _current{*this};
};

}  // namespace Qtr::Systems::Authentication
