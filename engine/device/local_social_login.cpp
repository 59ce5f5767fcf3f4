#include "engine/device/local_social_login.h"

#include <iterator>
#include <sstream>
#include <stdexcept>
#include <utility>

#include "engine/storage/key_value_store.h"

namespace Engine {

namespace {

constexpr auto Trouble = "The network can't be reached.";
constexpr std::chrono::days TokenLife{60};
constexpr auto PermissionsKey = "LocalSocialLoginPermissions";  // of the player who is logged in

}  // namespace

Task<> LocalSocialLogin::Init(std::string app_id) {
  _requests.push_back("Init " + app_id);
  _is_initialized = true;
  const auto& store = KeyValueStore::Current();
  if (!_token && store.HasKey(PermissionsKey)) {
    std::istringstream permissions(store.GetText(PermissionsKey));
    Grant({std::istream_iterator<std::string>(permissions), {}});
  }
  return Task<>::Done();
}

Task<SocialLogin::Result> LocalSocialLogin::Login(std::vector<std::string> permissions) {
  std::string words;
  for (const auto& permission : permissions) words += ' ' + permission;
  _requests.push_back("Login" + words);

  if (_answer == Answer::Agree) {
    Grant(std::move(permissions));
    KeyValueStore::Current().SetText(PermissionsKey, std::move(words));
  }
  const std::string error = _answer == Answer::Fail ? Trouble : "";
  return Task<Result>::Done(
      {.access_token = _token,
       .error = error,
       .raw_result = R"({"access_token":")" + _secret + R"(","error":")" + error + "\"}",
       .is_cancelled = _answer == Answer::Cancel});
}

Task<SocialLogin::Result> LocalSocialLogin::RefreshAccessToken() {
  _requests.emplace_back("Refresh");
  const bool is_refreshed = _token && _answer != Answer::Fail;
  if (is_refreshed) Grant(std::move(_token->permissions));
  return Task<Result>::Done({.access_token = _token, .error = is_refreshed ? "" : Trouble});
}

void LocalSocialLogin::Logout() {
  _requests.emplace_back("Logout");
  if (_answer == Answer::Fail) throw std::runtime_error(Trouble);
  _token.reset();
  KeyValueStore::Current().DeleteKey(PermissionsKey);
}

void LocalSocialLogin::Grant(std::vector<std::string> permissions) {
  const UtcTime now = Clock::Current().UtcNow();
  _token = {.text = _secret,
            .expiration_time = now + TokenLife,
            .permissions = std::move(permissions),
            .user_id = _user_id,
            .last_refresh = now};
}

}  // namespace Engine
