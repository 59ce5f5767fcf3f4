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

/// A way to show who one is, at a social network for instance. What it gives is what the identity
/// service wants to see. Expected failures are in the results.
class LoginChannelBase {
 public:
  using Method = Qdk::Services::Identity::AuthenticationMethod;
  using Credentials =
      Core::Util::Result<Qdk::Services::Identity::LoginCredentials, LoginChannelErrorInfo>;

  virtual ~LoginChannelBase() = default;

  virtual Method AuthenticationMethod() const = 0;
  /// Whether it may find out without asking the player.
  virtual bool SupportsFrictionless() const = 0;
  virtual Engine::Task<bool> IsAuthenticated() = 0;

  virtual Engine::Task<Credentials> Login() = 0;
  virtual Engine::Task<Credentials> LoginFrictionless() = 0;
  virtual Engine::Task<Core::Util::Result<LoginChannelErrorInfo>> Logout() = 0;
};

/// In the order in which they are tried.
using LoginChannels = std::vector<std::shared_ptr<LoginChannelBase>>;

}  // namespace Qorvel::Authentication
