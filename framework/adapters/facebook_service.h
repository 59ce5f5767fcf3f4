#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/device/social_login.h"

namespace Qtr::Systems::Authentication {

/// The social network's login as the game uses it: set up once, asked only when it has to be, and
/// with a log of how that went.
class FacebookService final : public Engine::SocialLogin {
 public:
  FacebookService(std::shared_ptr<Engine::SocialLogin> network, std::string app_id);

  /// The constructor has begun with this already, whatever the id is now.
  Engine::Task<> Init(std::string) override { return _init; }
  bool IsInitialized() const override { return _network->IsInitialized(); }
  bool IsLoggedIn() const override { return _network->IsLoggedIn(); }
  std::optional<AccessToken> CurrentAccessToken() const override {
    return _network->CurrentAccessToken();
  }

  /// Asks nobody when the player is logged in already.
  Engine::Task<Result> Login(std::vector<std::string> permissions) override;
  /// Never throws.
  void Logout() override;

  bool HasPermission(std::string_view name) const;
  /// Asks a player who is logged in to permit more.
  Engine::Task<Result> GetReadPermission(std::vector<std::string> permissions);

 private:
  const std::shared_ptr<Engine::SocialLogin> _network;
  const Engine::Task<> _init;
};

}  // namespace Qtr::Systems::Authentication
