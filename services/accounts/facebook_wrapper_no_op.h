#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/device/social_login.h"

namespace Qorvel::Authentication::Facebook {

/// For games without a social network of their own: nobody is ever logged in there.
class FacebookWrapperNoOp final : public Engine::SocialLogin {
 public:
  Engine::Task<> Init(std::string) override { return Engine::Task<>::Done(); }
  bool IsInitialized() const override { return false; }
  bool IsLoggedIn() const override { return false; }
  std::optional<AccessToken> CurrentAccessToken() const override { return {}; }
  Engine::Task<Result> Login(std::vector<std::string>) override { return RefreshAccessToken(); }
  Engine::Task<Result> RefreshAccessToken() override {
    return Engine::Task<Result>::Done({.error = "You cannot use FacebookWrapper in this mode."});
  }
  void Logout() override {}
};

}  // namespace Qorvel::Authentication::Facebook
