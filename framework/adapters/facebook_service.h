#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/runtime/current.h"
#include "services/accounts/facebook_wrapper.h"

namespace Qtr::Systems::Authentication {

/// The game's login at the social network. Sets it up at once, and logs how the logins went.
class FacebookService final : public Qorvel::Authentication::Facebook::FacebookWrapper {
 public:
  static FacebookService& Current() { return *Engine::current<FacebookService>; }

  FacebookService(std::shared_ptr<Engine::SocialLogin> network, std::string app_id);

  Engine::Task<Result> Login(std::vector<std::string> permissions) override;
  void Logout() override;

  bool HasPermission(std::string_view name) const;
  /// Asks a player who is logged in for more permissions.
  Engine::Task<Result> GetReadPermission(std::vector<std::string> permissions);

 private:
  Engine::MakeCurrent<FacebookService> _current{*this};
};

}  // namespace Qtr::Systems::Authentication
