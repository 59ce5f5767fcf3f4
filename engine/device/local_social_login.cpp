#include "engine/device/local_social_login.h"

#include <stdexcept>
#include <utility>

namespace Engine {

namespace {

constexpr auto Trouble = "The network can't be reached.";
constexpr std::chrono::days TokenLife{60};

}  // namespace

Task<> LocalSocialLogin::Init(std::string app_id) {
  _requests.push_back("Init " + app_id);
  _is_initialized = true;
  return Task<>::Done();
}

Task<SocialLogin::Result> LocalSocialLogin::Login(std::vector<std::string> permissions) {
  std::string& request = _requests.emplace_back("Login");
  for (const auto& permission : permissions) request += ' ' + permission;

  if (_answer == Answer::Agree) {
    const UtcTime now = Clock::Current().UtcNow();
    _token = {.text = _secret,
              .expiration_time = now + TokenLife,
              .permissions = std::move(permissions),
              .user_id = _user_id,
              .last_refresh = now};
  }
  const std::string error = _answer == Answer::Fail ? Trouble : "";
  return Task<Result>::Done(
      {.access_token = _token,
       .error = error,
       .raw_result = R"({"access_token":")" + _secret + R"(","error":")" + error + "\"}",
       .is_cancelled = _answer == Answer::Cancel});
}

void LocalSocialLogin::Logout() {
  _requests.emplace_back("Logout");
  if (_answer == Answer::Fail) throw std::runtime_error(Trouble);
  _token.reset();
}

}  // namespace Engine
