/*
 * Adds logging to the login of `FacebookWrapper` and answers questions about permissions from the
 * current access token. `Login` and `GetReadPermission` both send their task through `Logged`,
 * which writes down a failure or a cancellation and hands the result on unchanged. Asking for more
 * permissions needs an earlier login; without one the network isn't asked.
 */
#include "framework/adapters/facebook_service.h"

#include <algorithm>
#include <utility>

#include "core/logging/secrets.h"
#include "engine/runtime/console.h"
#include "framework/log/qtr_logger.h"

namespace Qtr::Systems::Authentication {

using Engine::SocialLogin;
using Engine::Task;
using Logging::QtrLogger;

namespace {

/// `caller` is named in the log.
Task<SocialLogin::Result> Logged(Task<SocialLogin::Result> login, std::string caller) {
  auto result = co_await std::move(login);
  // An error wins over a cancellation when both are set. Success isn't logged here.
  if (!result.error.empty()) {
    // The raw result can hold an access token, so the text is masked before it gets into the log.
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
    : FacebookWrapper(std::move(network)) {
  // The constructor doesn't wait for the setup to finish.
  Init(std::move(app_id));
}

Task<SocialLogin::Result> FacebookService::Login(std::vector<std::string> permissions) {
  // Just a note in the log: the call still goes on to the wrapper.
  if (IsLoggedIn()) QtrLogger::Info("[FacebookService]::Login Already logged-in.");
  return Logged(FacebookWrapper::Login(std::move(permissions)), "Login");
}

Task<SocialLogin::Result> FacebookService::GetReadPermission(std::vector<std::string> permissions) {
  if (!IsLoggedIn()) {
    QtrLogger::Info("[FacebookService]::GetReadPermission FB is not logged in");
    // A task that is already done, without an error, so callers have to look at the token to see
    // that nothing was granted.
    return Task<Result>::Done({.access_token = CurrentAccessToken()});
  }
  return Logged(Ask(std::move(permissions)), "GetReadPermission");
}

void FacebookService::Logout() {
  // The error ends in the log; the caller isn't told of it.
  if (const auto error = Leave()) {
    QtrLogger::Error("[FacebookService]::Logout Could not log out of facebook: " +
                     Engine::ExceptionText(error));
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
  // Compares whole names, including case.
  const bool is_given = std::ranges::find(token->permissions, name) != token->permissions.end();
  QtrLogger::Info(call + (is_given ? " => true" : " => false"));
  return is_given;
}

}  // namespace Qtr::Systems::Authentication
