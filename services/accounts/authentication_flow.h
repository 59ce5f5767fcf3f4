#pragma once

#include <memory>
#include <optional>
#include <utility>

#include "services/accounts/commands.h"

namespace Qorvel::Authentication {

/// Signs players in and out, and keeps what this device needs to do so again. A sign-in doesn't
/// wait for another one: the last to succeed counts. For the main thread.
class AuthenticationFlow {
 public:
  using Credentials = Qdk::Services::Identity::LoginCredentials;
  using Method = Qdk::Services::Identity::AuthenticationMethod;

  explicit AuthenticationFlow(AuthenticationFlowContext context)
      : _context(std::make_shared<AuthenticationFlowContext>(std::move(context))) {}

  /// None while nobody is signed in.
  const std::optional<AccountDetails>& Account() const { return _context->Account; }
  void ChangeLocale(std::string locale) { _context->Settings.Locale = std::move(locale); }

  /// To the account that was used last on this device, else as `LoginNew`.
  Engine::Task<LoginResult> Login(bool frictionless_recover = false);
  Engine::Task<LoginResult> LoginExisting();
  /// As a new guest, unless an account is found without asking.
  Engine::Task<LoginResult> LoginNew(bool frictionless_recover = false);

  Engine::Task<LoginResult> Login(AccountDetails account);
  Engine::Task<LoginResult> Login(Method method, bool may_create);
  Engine::Task<LoginResult> Login(Credentials login, bool may_create);
  Engine::Task<LoginResult> RecoverWithCredentials(
      Qdk::Services::Identity::InstallCredentials credentials);

  /// Gives the account another login, so that it isn't lost with the device.
  Engine::Task<LoginResult> Attach(Method method);
  Engine::Task<LoginResult> Attach(Credentials login);

  Engine::Task<LoginResult> UpdateEmail();
  Engine::Task<Core::Util::Result<AccountDetails, VerifyError>> VerifyAccount();

  /// For support: the game as this player sees it. Nothing of that is kept.
  AccountDetails Impersonate(const Qdk::Services::Identity::AccountImpersonated& player);

  Engine::Task<Core::Util::Result<LogoutError>> Logout();

 private:
  const std::shared_ptr<AuthenticationFlowContext> _context;
};

}  // namespace Qorvel::Authentication
