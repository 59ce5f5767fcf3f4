/*
 * Turns a game's requests to sign in, attach a login or sign out into calls to `Command`, and
 * hands each command the shared context with the settings, stores and current account. The code
 * here picks the command, tells the `Attached` listeners about new logins and opens the prompt for
 * a new e-mail address. Copies of a flow share one context, so a locale change or a `Dispose` on
 * one of them counts for the others too.
 */
#include "services/accounts/authentication_flow.h"

#include <algorithm>

#include "engine/runtime/plain_text.h"
#include "services/accounts/email_address.h"

namespace Qorvel::Authentication {

using Core::Util::Fail;
using Core::Util::Result;
using Engine::Task;

void AuthenticationFlow::ChangeLocale(std::string locale) {
  // Replaces each hyphen, so "zh-Hant-TW" becomes "zh_Hant_TW". The constructor passes the initial
  // setting through here as well.
  std::ranges::replace(locale, '-', '_');
  _context->Settings.Locale = std::move(locale);
}

Task<LoginResult> AuthenticationFlow::Login(bool frictionless_recover) {
  // The fallback holds a copy of the flow, and with it the context, because it may run after the
  // caller's flow is gone.
  return Command::LoginLastUsed(_context, [flow = *this, frictionless_recover] {
    return flow.LoginNew(frictionless_recover);
  });
}

Task<LoginResult> AuthenticationFlow::LoginExisting() {
  return Command::LoginLastUsed(_context, [] {
    return Task<LoginResult>::Done(Fail(LoginErrorInfo{LoginError::NoLoginAvailable}));
  });
}

Task<LoginResult> AuthenticationFlow::LoginNew(bool frictionless_recover) const {
  // An empty `HandleFrictionlessRecovery` turns the search off even when the caller asks for it.
  return frictionless_recover && _context->Settings.HandleFrictionlessRecovery
             ? Command::FrictionlessAuthentication(_context)
             : Command::CreateNewAccount(_context);
}

Task<LoginResult> AuthenticationFlow::Login(AccountDetails account) {
  return Command::LoginAccount(_context, std::move(account));
}

Task<LoginResult> AuthenticationFlow::Login(Method method, bool may_create) {
  return Command::Login(_context, method, may_create);
}

Task<LoginResult> AuthenticationFlow::Login(Credentials login, bool may_create) {
  // A missing secret and one of nothing but blanks are treated alike: the player has to prove the
  // address by e-mail instead.
  const bool needs_code =
      IsQorvelEmailAccount(login.Type) && Engine::Trimmed(login.Secret.value_or("")).empty();
  return needs_code
             ? Command::CreateOrRecoverAccountWithEmail(_context, std::move(login), may_create)
             : Command::CreateOrRecoverAccount(_context, std::move(login), may_create);
}

Task<LoginResult> AuthenticationFlow::RecoverWithCredentials(
    Qdk::Services::Identity::InstallCredentials credentials) {
  return Command::RecoverWithCredentials(_context, std::move(credentials));
}

Task<LoginResult> AuthenticationFlow::Attach(Method method) {
  // The coroutine may resume after this flow has been destroyed, so it keeps its own pointer to
  // the context and doesn't touch `_context` after the wait.
  const auto context = _context;
  const auto result = co_await Command::Attach(context, method);
  if (result.IsSuccessful()) context->Attached.Call(method);
  co_return result;
}

Task<LoginResult> AuthenticationFlow::Attach(Credentials login) {
  return Command::AttachByCredentials(_context, std::move(login));
}

Task<LoginResult> AuthenticationFlow::Attach(Qdk::Services::Identity::SsoToken token) {
  const auto context = _context;
  const auto result =
      co_await Attach(Credentials{.Type = Method::QorvelSso, .Secret = token.Token});
  // Attaching by credentials tells no listener, so the methods behind the token are announced
  // here, in the token's order, and `QorvelSso` itself is not.
  if (result.IsSuccessful()) {
    for (const Method method : token.AuthenticationContexts) context->Attached.Call(method);
  }
  co_return result;
}

Task<LoginResult> AuthenticationFlow::UpdateEmail() {
  // Checked before the prompt is made, so that a disposed flow doesn't open a screen.
  if (_context->IsDisposed) {
    return Task<LoginResult>::Done(Fail(LoginErrorInfo{LoginError::Preconditions}));
  }
  auto prompt = std::make_shared<QorvelAccountLoginFlow>(
      Method::QorvelEmailUnverified, _context->Tracking, true,
      [context = _context](Credentials login) {
        return Command::UpdateEmail(context, std::move(login));
      });
  // The task is fetched first because the next line gives the prompt away. A game that drops the
  // pointer cancels the prompt, and the caller learns of it through this task.
  auto answer = prompt->CompletionTask();
  _context->Settings.AuthFlowCallbacks->OnPromptEmailChange(std::move(prompt));
  return answer;
}

Task<Result<AccountDetails, VerifyError>> AuthenticationFlow::VerifyAccount() {
  return Command::VerifyAccount(_context);
}

AccountDetails AuthenticationFlow::Impersonate(
    const Qdk::Services::Identity::AccountImpersonated& player) {
  AccountDetails account;
  account.GameAccount = {
      .AppId = player.Account.AppId, .PlayerId = player.Account.Id, .Active = true};
  account.QisToken = player.Token;
  _context->ImpersonateSession(account);
  return account;
}

Task<Result<LogoutError>> AuthenticationFlow::Logout() {
  return Command::Logout(_context);
}

}  // namespace Qorvel::Authentication
