#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/runtime/clock.h"
#include "engine/runtime/task.h"

namespace Engine {

/// The login of a social network, as its own library has it on a phone. For the main thread.
class SocialLogin {
 public:
  struct AccessToken {
    std::string text;
    UtcTime expiration_time;
    std::vector<std::string> permissions;
    std::string user_id;
    std::optional<UtcTime> last_refresh;
  };

  struct Result {
    /// The current token, however the login ended.
    std::optional<AccessToken> access_token;
    /// Empty when nothing went wrong.
    std::string error;
    std::map<std::string, std::string> values;
    /// The network's own answer, with its secrets.
    std::string raw_result;
    bool is_cancelled = false;
  };

  virtual ~SocialLogin() = default;

  /// Never fails.
  virtual Task<> Init(std::string app_id) = 0;
  virtual bool IsInitialized() const = 0;

  virtual bool IsLoggedIn() const = 0;
  virtual std::optional<AccessToken> CurrentAccessToken() const = 0;

  /// Asks the player to log in and to grant these permissions. Never fails: what went wrong is in
  /// the result.
  virtual Task<Result> Login(std::vector<std::string> permissions) = 0;
  /// Replaces the current token by one that lives longer, without asking the player. Never fails,
  /// either.
  virtual Task<Result> RefreshAccessToken() = 0;
  /// May throw a std::exception.
  virtual void Logout() = 0;
};

}  // namespace Engine
