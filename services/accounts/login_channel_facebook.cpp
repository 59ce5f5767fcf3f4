/*
 * Gets an access token from the social network and hands it on as the secret of login credentials.
 * Login and LoginFrictionless initialise the network first, and LoginFrictionless goes on to Login
 * only when a session is already there. Problems are reported as a LoginChannelFailure in the
 * result.
 */
#include "services/accounts/login_channel_facebook.h"

#include "engine/runtime/waits.h"

namespace Qorvel::Authentication::Facebook {

using namespace std::chrono_literals;
using Core::Util::Fail;
using Engine::Task;
using Qdk::Services::Identity::LoginCredentials;

Task<bool> LoginChannelFacebook::IsAuthenticated() {
  return Task<bool>::Done(_network->IsInitialized() && _network->IsLoggedIn());
}

Task<LoginChannelBase::Credentials> LoginChannelFacebook::Login() {
  co_await _network->Init(_settings.FacebookAppId);
  const auto result = co_await _network->Login(_settings.FacebookPermissions);
  LoginCredentials credentials{.Type = Method::Facebook};
  // An error text counts before the cancel flag. An answer with neither error nor token is treated
  // as canceled.
  if (!result.error.empty()) {
    co_return Fail(LoginChannelErrorInfo{LoginChannelFailure::Unknown, credentials});
  }
  if (result.is_cancelled || !result.access_token) {
    co_return Fail(LoginChannelErrorInfo{LoginChannelFailure::Canceled, credentials});
  }
  credentials.Secret = result.access_token->text;
  co_return credentials;
}

Task<LoginChannelBase::Credentials> LoginChannelFacebook::LoginFrictionless() {
  co_await _network->Init(_settings.FacebookAppId);
  if (co_await IsAuthenticated()) co_return co_await Login();
  co_return Fail(LoginChannelErrorInfo{LoginChannelFailure::Canceled});
}

Task<Core::Util::Result<LoginChannelErrorInfo>> LoginChannelFacebook::Logout() {
  if (!_network->IsInitialized()) co_await _network->Init(_settings.FacebookAppId);
  // Init may have ended without success, and then the network isn't asked to log out.
  if (!_network->IsInitialized()) {
    co_return Fail(LoginChannelErrorInfo{LoginChannelFailure::Unknown});
  }
  if (_network->IsLoggedIn()) _network->Logout();
  // Ten waits of 100 ms make the second at most; the loop ends early once the network reports the
  // player as logged out.
  for (int i = 0; i < 10 && _network->IsLoggedIn(); ++i) co_await Engine::Delay(100ms);
  co_return Core::Util::Result<LoginChannelErrorInfo>::Success();
}

}  // namespace Qorvel::Authentication::Facebook
