#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <utility>

#include "services/accounts/commands.h"

namespace Qorvel::Authentication {

/// Signs players in and out, and stores their accounts on this device. Sign-ins may overlap; the
/// last one to succeed counts. For the main thread.
class AuthenticationFlow {
 public:
  using Credentials = Qdk::Services::Identity::LoginCredentials;
  using Method = Qdk::Services::Identity::AuthenticationMethod;

  explicit AuthenticationFlow(std::shared_ptr<AuthenticationFlowContext> context)
      : _context(std::move(context)) {
    ChangeLocale(_context->Settings.Locale);
  }

  /// Empty while nobody is signed in.
  const std::optional<AccountDetails>& Account() const { return _context->Account; }
  /// "de-DE" is "de_DE" for the services.
  void ChangeLocale(std::string locale);

  /// Signs in to the account that was used last on this device, or else calls `LoginNew`. An
  /// account that the service refuses stays stored; the next attempt uses another one.
  Engine::Task<LoginResult> Login(bool frictionless_recover = false);
  Engine::Task<LoginResult> LoginExisting();
  /// Creates a guest account. With `frictionless_recover`, first looks for an account that can be
  /// had without asking the player.
  Engine::Task<LoginResult> LoginNew(bool frictionless_recover = false) const;

  Engine::Task<LoginResult> Login(AccountDetails account);
  Engine::Task<LoginResult> Login(Method method, bool may_create);
  Engine::Task<LoginResult> Login(Credentials login, bool may_create);
  Engine::Task<LoginResult> RecoverWithCredentials(
      Qdk::Services::Identity::InstallCredentials credentials);

  /// Adds a login to the current account, so that other devices can sign in to it.
  Engine::Task<LoginResult> Attach(Method method);
  Engine::Task<LoginResult> Attach(Credentials login);
  /// The same for all logins of a person in the maker's other games.
  Engine::Task<LoginResult> Attach(Qdk::Services::Identity::SsoToken token);
  /// Called for each method that was added by itself or with a shared token.
  Engine::Handle OnAttached(std::function<void(Method)> listener) {
    return _context->Attached.Add(std::move(listener));
  }

  Engine::Task<LoginResult> UpdateEmail();
  Engine::Task<Core::Util::Result<AccountDetails, VerifyError>> VerifyAccount();

  /// Shows the game as this player sees it, for support. Nothing is stored.
  AccountDetails Impersonate(const Qdk::Services::Identity::AccountImpersonated& player);

  Engine::Task<Core::Util::Result<LogoutError>> Logout();

  /// From now on nobody begins to sign in or out, or to change an account, not even with a prompt
  /// that is still open. Only what the service has been asked for already still counts.
  void Dispose() { _context->IsDisposed = true; }

 private:
  const std::shared_ptr<AuthenticationFlowContext> _context;
};

}  // namespace Qorvel::Authentication
