#pragma once

#include <exception>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/device/social_login.h"

namespace Qorvel::Authentication::Facebook {

/// Signs players in with the social network: sets it up once, and asks only players who aren't
/// logged in.
class FacebookWrapper : public Engine::SocialLogin {
 public:
  explicit FacebookWrapper(std::shared_ptr<Engine::SocialLogin> network)
      : _network(std::move(network)) {}

  /// All calls return the task of the first one.
  Engine::Task<> Init(std::string app_id) override;
  bool IsInitialized() const override { return _network->IsInitialized(); }
  bool IsLoggedIn() const override { return !HasLeft() && _network->IsLoggedIn(); }
  std::optional<AccessToken> CurrentAccessToken() const override {
    return HasLeft() ? std::nullopt : _network->CurrentAccessToken();
  }
  Engine::Task<Result> Login(std::vector<std::string> permissions) override;
  Engine::Task<Result> RefreshAccessToken() override { return _network->RefreshAccessToken(); }
  /// Never throws. When the network fails, the player is logged out here all the same.
  void Logout() override { Leave(); }

 protected:
  /// Asks players who are logged in, too.
  Engine::Task<Result> Ask(std::vector<std::string> permissions);
  /// Logs out, and returns what the network throws.
  std::exception_ptr Leave();

 private:
  /// Since a logout that has failed, the player is only logged in at the network.
  static bool HasLeft();

  const std::shared_ptr<Engine::SocialLogin> _network;
  std::optional<Engine::Task<>> _init;
};

}  // namespace Qorvel::Authentication::Facebook
