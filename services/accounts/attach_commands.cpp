/*
 * Adds another login to the account that is signed in. Attach gets credentials from the player, by
 * way of a verified address for email, and AttachByCredentials sends them to the identity service
 * until it has a final answer. The account may change during each wait, so it is read or compared
 * again afterwards. What fails for good mostly goes through RefuseLogin, while a conflict goes
 * back to the caller with its details.
 */
#include <utility>

#include "services/accounts/commands.h"
#include "services/accounts/email_address.h"
#include "services/accounts/email_verification.h"

namespace Qorvel::Authentication::Command {

using Core::ToText;
using Core::Util::Fail;
using Core::Util::Failure;
using Qdk::Services::Identity::IdentityServiceError;
using enum Qdk::Services::Identity::IdentityServiceErrorCategory;

namespace {

/// The player goes on without this login, so its network forgets the player, too.
Task<LoginResult> RefuseLogin(Context context, Failure<LoginErrorInfo> failure,
                              AuthenticationMethod method) {
  // A method without a channel has nothing to log out of. How the logout ends isn't looked at: the
  // caller gets the original failure either way.
  if (const auto channel = context->FindLoginChannel(method)) {
    co_await channel->Logout().Ended();
  }
  co_return failure;
}

Failure<LoginErrorInfo> FailForConflict(const LoginCredentials& login,
                                        const Core::Util::SharedError<IdentityServiceError>& info) {
  // Carries the login and the conflict that was read from the error, so the caller has both at
  // hand to decide what comes next.
  const auto& error = info->Error();
  return Fail(LoginErrorInfo{ToLoginError(error.Category), login, ReadConflict(login, error)},
              error.Category == ExtLoginAttachedToDifferentAccount
                  ? "Attach failed due to conflicting game state with " + ToText(error.Category)
                  : "Login is already attached to a different user account.",
              info);
}

/// Whether the login belongs to the current account already.
Task<bool> IsOwnLogin(Context context, LoginCredentials login) {
  const auto& own = context->Account->UserAccount;
  if (!own) co_return false;
  // Copied before the wait, because `own` refers into the context, whose account may be another
  // one afterwards.
  const auto own_id = own->Id;
  const auto info = co_await context->IdentityService->Info(
      {.Login = std::move(login), .CustomAttributes = context->Settings.CustomAttributes});
  // If the request fails there is no owner, so the answer is no.
  const auto owner = info.SuccessOrDefault().UserAccount;
  co_return owner && owner->Id == own_id;
}

}  // namespace

// Gives a copy of the current account, or the first reason why it can't be changed: impersonation,
// then a failed CheckOpen, then nobody signed in. The copy lets callers notice later that the
// account is no longer the same.
LoginResult AccountToChange(const Context& context) {
  if (context->Impersonating) return Fail(LoginErrorInfo{LoginError::Impersonating});
  TRY(CheckOpen(context));
  if (!context->Account) return Fail(LoginErrorInfo{LoginError::Preconditions});
  return *context->Account;
}

Task<LoginResult> Attach(Context context, AuthenticationMethod method) {
  // Only the check counts here, so that nobody is asked for a login in vain. AttachByCredentials
  // checks again, since the answer may take a while.
  CO_TRY(AccountToChange(context));
  if (IsQorvelEmailAccount(method)) {
    co_return co_await AskForEmail(context, method, [=](LoginCredentials login) {
      return AttachEmail(context, std::move(login));
    });
  }
  auto login = CO_TRY(co_await AskForLogin(context, method));
  co_return co_await AttachByCredentials(context, std::move(login));
}

Task<LoginResult> AttachByCredentials(Context context, LoginCredentials login) {
  // Capturing by reference works across the waits because the parameters live as long as the
  // coroutine itself.
  const auto refuse = [&](Failure<LoginErrorInfo> why) {
    return RefuseLogin(context, std::move(why), login.Type);
  };
  // The first round sends no security login. Only a resolved challenge leads to another round,
  // which sends the same login along with the answer; all other outcomes return.
  for (std::optional<SecurityLoginCredentials> security;;) {
    const AccountDetails account = CO_TRY(AccountToChange(context));
    const auto attached = co_await context->IdentityService->Attach(
        {.Login = login,
         .SecurityChallengeLogin = security,
         .Locale = context->Settings.Locale,
         .InstallCredentials = account.InstallCredentials,
         .CustomAttributes = context->Settings.CustomAttributes});
    // Without this check the update could be saved over the account of somebody who has signed in
    // during the wait.
    if (!context->IsCurrent(account)) {
      co_return Fail(LoginErrorInfo{LoginError::Unknown, login}, "Signed out meanwhile.");
    }
    if (attached.IsSuccessful()) {
      const auto& update = attached.SuccessValue();
      // Saved before the email is verified, as VerifyNewEmail works on what saving returns.
      auto saved = context->SaveAndSetSession(account.With(update));
      const auto verified =
          co_await VerifyNewEmail(context, std::move(saved), login, update.VerificationMethod);
      if (verified.IsSuccessful()) co_return verified;
      co_return co_await refuse(Fail(LoginErrorInfo{verified.ErrorValue().LoginError, login},
                                     "Error while refreshing token to validate the account.",
                                     verified.ErrorInfo()));
    }
    const auto info = attached.ErrorInfo();
    const auto category = info->Error().Category;
    // The network isn't logged out of here, unlike with the refusals below.
    if (category == ExtLoginAttachedToDifferentAccount ||
        category == LoginAttachedToDifferentUserAccount) {
      co_return FailForConflict(login, info);
    }
    if (category == AuthMethodAlreadyAttached) {
      // Attaching a login that the account has already is a success and changes nothing; it is
      // refused only if it isn't shown to be the account's own.
      if (co_await IsOwnLogin(context, login)) co_return account;
      co_return co_await refuse(Fail(LoginErrorInfo{LoginError::AuthMethodAlreadyAttached, login},
                                     "Login already bound to account under different snuid.",
                                     info));
    }
    // From here on only a security challenge is left, the one error that the player can answer.
    if (category != SecurityChallenge) {
      co_return co_await refuse(Fail(LoginErrorInfo{ToLoginError(category), login},
                                     "Attach failed with: " + info->Message(), info));
    }
    const auto answer = co_await ResolveSecurityChallenge(context, info->Error());
    if (!answer.IsSuccessful()) {
      co_return co_await refuse(Fail(answer.ErrorValue(),
                                     "Attach account failed because of security challenge.",
                                     answer.ErrorInfo()));
    }
    security = answer.SuccessValue();
  }
}

// The credentials that go to AttachByCredentials are those that WithVerifiedEmail passes to the
// lambda, not the ones given here. The lambda holds its own copy of the context.
Task<LoginResult> AttachEmail(Context context, LoginCredentials login) {
  co_return co_await WithVerifiedEmail(
      context, std::move(login), EmailAction::Attach,
      [=](LoginCredentials verified) { return AttachByCredentials(context, std::move(verified)); });
}

}  // namespace Qorvel::Authentication::Command
