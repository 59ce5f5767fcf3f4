#include "framework/adapters/facebook_service.h"

#include <algorithm>
#include <utility>

#include "core/logging/secrets.h"
#include "framework/log/qtr_logger.h"

namespace Qtr::Systems::Authentication {

using Engine::SocialLogin;
using Engine::Task;
using Logging::QtrLogger;

namespace {

/// `caller` is named in the log.
Task<SocialLogin::Result> AskPlayer(std::shared_ptr<SocialLogin> network,
                                    std::vector<std::string> permissions, std::string caller) {
  auto result = co_await network->Login(std::move(permissions));
  if (!result.error.empty()) {
    QtrLogger::Error(
        "[FacebookService]::" + caller + " Failed with" +
        Qorvel::Core::Net::MaskSecrets(" error= " + result.error + " raw= " + result.raw_result));
  } else if (result.is_cancelled) {
    QtrLogger::Info("[FacebookService]::" + caller + " Cancelled.");
  }
  co_return result;
}

}  // namespace

FacebookService::FacebookService(std::shared_ptr<SocialLogin> network, std::string app_id)
    : _network(std::move(network)),
      _init(_network->IsInitialized() ? Task<>::Done() : _network->Init(std::move(app_id))) {}

Task<SocialLogin::Result> FacebookService::Login(std::vector<std::string> permissions) {
  if (auto token = CurrentAccessToken(); IsLoggedIn() && token) {
    QtrLogger::Info("[FacebookService]::Login Already logged-in.");
    return Task<Result>::Done({.access_token = std::move(token)});
  }
  return AskPlayer(_network, std::move(permissions), "Login");
}

Task<SocialLogin::Result> FacebookService::GetReadPermission(std::vector<std::string> permissions) {
  if (!IsLoggedIn()) {
    QtrLogger::Info("[FacebookService]::GetReadPermission FB is not logged in");
    return Task<Result>::Done({.access_token = CurrentAccessToken()});
  }
  return AskPlayer(_network, std::move(permissions), "GetReadPermission");
}

void FacebookService::Logout() {
  try {
    _network->Logout();
  } catch (const std::exception& error) {
    QtrLogger::Error(std::string("[FacebookService]::Logout Could not log out of facebook: ") +
                     error.what());
  }
}

bool FacebookService::HasPermission(std::string_view name) const {
  const std::string call = "[FacebookService]::HasPermission " + std::string(name);
  QtrLogger::Info(call);
  const auto token = CurrentAccessToken();
  if (!token) {
    QtrLogger::Error(call + " - Access Token Missing!");
    return false;
  }
  const bool is_given = std::ranges::find(token->permissions, name) != token->permissions.end();
  QtrLogger::Info(call + (is_given ? " => true" : " => false"));
  return is_given;
}

}  // namespace Qtr::Systems::Authentication
