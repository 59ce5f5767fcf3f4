#pragma once

#include <memory>
#include <vector>

#include "core/results/result.h"
#include "engine/runtime/task.h"
#include "services/accounts/identity/account.h"

namespace Qorvel::Authentication {

enum class LoginChannelFailure { Unknown, Canceled, NotImplemented, ResponseParsing, NotSupported };

struct LoginChannelErrorInfo {
  Authentication::LoginChannelFailure LoginChannelFailure{};
  std::optional<Qdk::Services::Identity::LoginCredentials> LoginCredentials{};

  std::string ToString() const { return "Qorvel.Authentication.Impl.LoginChannelErrorInfo"; }
};

/// A login method, such as a social network. It gets the credentials for the identity service. The
/// returned tasks never fail: errors are in their results.
class LoginChannelBase {
 public:
  using Method = Qdk::Services::Identity::AuthenticationMethod;
  using Credentials =
      Core::Util::Result<Qdk::Services::Identity::LoginCredentials, LoginChannelErrorInfo>;

  virtual ~LoginChannelBase() = default;

  virtual Method AuthenticationMethod() const = 0;
  /// Whether `LoginFrictionless` can work, which never asks the player.
  virtual bool SupportsFrictionless() const = 0;
  virtual Engine::Task<bool> IsAuthenticated() = 0;

  virtual Engine::Task<Credentials> Login() = 0;
  virtual Engine::Task<Credentials> LoginFrictionless() = 0;
  virtual Engine::Task<Core::Util::Result<LoginChannelErrorInfo>> Logout() = 0;
};

using LoginChannels = std::vector<std::shared_ptr<LoginChannelBase>>;

}  // namespace Qorvel::Authentication
