/*
 * Wraps a social network so that setup runs once and a failed logout still counts. Such a logout
 * leaves a mark in the preferences; while it is there, `IsLoggedIn` and `CurrentAccessToken` deny
 * what the network says, and only a successful new login removes it.
 */
#include "services/accounts/facebook_wrapper.h"

#include "core/files/preferences.h"

namespace Qorvel::Authentication::Facebook {

using Core::Util::Preferences;
using Engine::SocialLogin;
using Engine::Task;

namespace {

constexpr auto HasLeftKey = "HasLeftSocialNetwork";

void SetLeft(bool has_left) {
  Preferences preferences;
  preferences.SetBool(HasLeftKey, has_left);
  preferences.Save();
}

// Holds the network itself, so it stays alive while the player answers, even if the wrapper goes.
Task<SocialLogin::Result> AskPlayer(std::shared_ptr<SocialLogin> network,
                                    std::vector<std::string> permissions) {
  auto result = co_await network->Login(std::move(permissions));
  // A cancelled or failed login keeps the mark, or the old session would count again.
  if (result.access_token && result.error.empty() && !result.is_cancelled) SetLeft(false);
  co_return result;
}

}  // namespace

bool FacebookWrapper::HasLeft() {
  return Preferences().GetBool(HasLeftKey);
}

Task<> FacebookWrapper::Init(std::string app_id) {
  if (!_init) _init = IsInitialized() ? Task<>::Done() : _network->Init(std::move(app_id));
  return *_init;
}

Task<SocialLogin::Result> FacebookWrapper::Login(std::vector<std::string> permissions) {
  // Both are needed: being logged in without a token still leads to the player.
  if (auto token = CurrentAccessToken(); IsLoggedIn() && token) {
    return Task<Result>::Done({.access_token = std::move(token)});
  }
  return Ask(std::move(permissions));
}

Task<SocialLogin::Result> FacebookWrapper::Ask(std::vector<std::string> permissions) {
  return AskPlayer(_network, std::move(permissions));
}

std::exception_ptr FacebookWrapper::Leave() {
  try {
    _network->Logout();
    return nullptr;
  } catch (...) {
    // Saved at once, so it outlasts a restart.
    SetLeft(true);
    return std::current_exception();
  }
}

}  // namespace Qorvel::Authentication::Facebook
