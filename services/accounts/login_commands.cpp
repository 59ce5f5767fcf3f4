/*
 * Carries out the commands for signing in and out on a shared context. Login gets credentials from
 * a channel or an email prompt and exchanges them for an account, while LoginAccount renews the
 * token of a stored account and LoginLastUsed tries the stored ones in turn.
 * FrictionlessAuthentication looks for a login that needs no question and otherwise makes a new
 * account. Other commands can change the context during any wait, so the code checks again
 * afterwards whether it is still open and whether the account is still known or current.
 * RefusedInstalls links the attempts: LoginAccount fills it and LoginLastUsed reads it.
 */
#include <functional>
#include <map>
#include <utility>

#include "services/accounts/commands.h"
#include "services/accounts/email_address.h"
#include "services/accounts/prompts.h"

namespace Qorvel::Authentication::Command {

using Core::Format;
using Core::ToText;
using Core::Util::Fail;
using Core::Util::Failure;
using Qdk::Services::Identity::IdentityServiceError;
using Qdk::Services::Identity::IdentityServiceErrorCategory;
using enum Qdk::Services::Identity::IdentityServiceErrorCategory;
using Step = TrackPromptAction;

namespace {

/// Why a channel has given nothing to sign in with.
Failure<LoginErrorInfo> Explain(const LoginChannelBase& channel,
                                const LoginChannelBase::Credentials& answer) {
  const auto [failure, login] = answer.ErrorValue();
  const auto method = channel.AuthenticationMethod();
  switch (failure) {
    case LoginChannelFailure::Canceled:
      return Fail(LoginErrorInfo{LoginError::SecuringCanceledLogin, login},
                  Format("login {0} canceled login", method));
    case LoginChannelFailure::NotSupported:
      return Fail(LoginErrorInfo{LoginError::ChannelNotSupported, login},
                  Format("login {0} not supported", method));
    // Only here is the channel's own error passed on as the cause; the two cases above say enough
    // by themselves.
    default:
      return Fail(LoginErrorInfo{LoginError::ChannelFailedLogin, login},
                  Format("login {0} failed to login", method), answer.ErrorInfo());
  }
}

/// The first login that can be had without asking, if any.
Task<std::optional<LoginCredentials>> FindLogin(Context context) {
  // The shared token comes before the channels, but counts only if the service knows its account.
  // A failed request counts as unknown, and the search goes on with the channels.
  if (const auto token = context->SsoTokenStore->Get()) {
    constexpr auto Sso = AuthenticationMethod::QorvelSso;
    context->Tracking->FlowStep(Sso, TrackFlowState::ConnectFrictionless, Step::Submit);
    context->Tracking->FlowStep(Sso, TrackFlowState::ConnectFrictionless, Step::Success);
    const LoginCredentials login{.Type = Sso,
                                 .Identifier = token->UserAccount.Id.ToString(),
                                 .Secret = token->SsoToken.Token};
    const auto exists = co_await context->IdentityService->UserAccountExists({.Login = login});
    if (exists.SuccessOrDefault()) co_return login;
  }
  for (const auto& channel : context->LoginChannels) {
    if (!channel->SupportsFrictionless()) continue;
    const auto login = co_await channel->LoginFrictionless();
    // The first success ends the search, so the order of the channels in the context decides which
    // login wins.
    if (login.IsSuccessful()) co_return login.SuccessValue();
  }
  co_return std::nullopt;
}

/// A new token for the account. When the service doesn't accept the old one any more, the account's
/// own secret is enough.
Task<Result<AccountDetails, IdentityServiceError>> Refresh(
    Context context, AccountDetails account, std::optional<SecurityLoginCredentials> security) {
  const auto& attributes = context->Settings.CustomAttributes;
  const auto refreshed = co_await context->IdentityService->RefreshToken(
      {.InstallCredentials = account.InstallCredentials,
       .SecurityChallengeLogin = std::move(security),
       .SsoToken = account.SsoToken ? std::optional(account.SsoToken->Token) : std::nullopt,
       .Token = account.QisToken.Token,
       .CustomAttributes = attributes});
  const auto update = [&](const auto& answer) { return account.With(answer); };
  // Only a token that is no longer valid leads to the second attempt. Other errors go back as they
  // are, among them the security challenge that LoginAccount resolves.
  if (refreshed.IsSuccessful() || refreshed.ErrorValue().Category != InvalidQisToken) {
    co_return refreshed.Map(update);
  }
  const auto recovered = co_await context->IdentityService->RecoverWithCredentials(
      {.InstallCredentials = account.InstallCredentials, .CustomAttributes = attributes});
  // This way, only guests can sign in. Other accounts get a security challenge; then the first
  // error counts.
  const bool is_challenged =
      !recovered.IsSuccessful() && recovered.ErrorValue().Category == SecurityChallenge;
  // When the recovery ends in a challenge, the caller sees InvalidQisToken from the refresh; when
  // it ends in NotFound, the caller sees NotFound.
  co_return is_challenged ? refreshed.Map(update) : recovered.Map(update);
}

/// The service knows nobody with these credentials.
bool IsRefused(IdentityServiceErrorCategory category) {
  // InvalidQisToken gets here only after Refresh has tried the install credentials as well, so it
  // is as final as the other two.
  return category == NotFound || category == InvalidInstallCredentials ||
         category == InvalidQisToken;
}

/// Whether the account is used with this channel, so that the player has to be logged out there,
/// too.
bool IsUsedWith(const AccountDetails& account, const LoginChannelBase& channel) {
  const auto& user = account.UserAccount;
  const auto method = channel.AuthenticationMethod();
  // For email and Facebook the account itself tells whether they are linked, and without a user
  // account neither is. For other methods it isn't checked, so they are logged out in any case.
  if (IsQorvelEmailAccount(method)) return user && user->Email;
  if (method == AuthenticationMethod::Facebook) return user && user->Facebook;
  return true;
}

/// A channel that fails to log out doesn't keep the player signed in.
Task<> LogOutOfChannels(Context context, AccountDetails account) {
  std::vector<Task<Result<LoginChannelErrorInfo>>> logouts;
  // Logout is called on the channels before the first wait, so a slow channel doesn't hold back
  // the call to the next. Waiting for the end ignores whether it succeeded.
  for (const auto& channel : context->LoginChannels) {
    if (IsUsedWith(account, *channel)) logouts.push_back(channel->Logout());
  }
  for (const auto& logout : logouts) co_await logout.Ended();
}

}  // namespace

Result<LoginErrorInfo> CheckOpen(const Context& context) {
  if (context->IsDisposed) return Fail(LoginErrorInfo{LoginError::Preconditions});
  return Result<LoginErrorInfo>::Success();
}

Task<Result<LoginCredentials, LoginErrorInfo>> AskForLogin(Context context,
                                                           AuthenticationMethod method) {
  // The shared token has no channel: it comes from the store, and a missing one is reported as
  // NoLoginAvailable and not as a missing channel.
  if (method == AuthenticationMethod::QorvelSso) {
    const auto token = context->SsoTokenStore->Get();
    if (!token) co_return Fail(LoginErrorInfo{LoginError::NoLoginAvailable});
    co_return LoginCredentials{.Type = method, .Secret = token->SsoToken.Token};
  }
  const auto channel = context->FindLoginChannel(method);
  if (!channel) co_return Fail(LoginErrorInfo{LoginError::ChannelNotConfigured});
  const auto login = co_await channel->Login();
  if (!login.IsSuccessful()) co_return Explain(*channel, login);
  co_return login.SuccessValue();
}

Task<LoginResult> AskForEmail(Context context, AuthenticationMethod method,
                              std::function<Task<LoginResult>(LoginCredentials)> submit) {
  auto prompt =
      std::make_shared<QorvelAccountLoginFlow>(method, context->Tracking, false, std::move(submit));
  // The task has to be taken before the prompt is moved into the callback, which leaves this
  // pointer empty. It ends when the prompt is completed, which may be long after this function has
  // returned.
  auto answer = prompt->CompletionTask();
  context->Settings.AuthFlowCallbacks->OnPromptUserAccountLogin(std::move(prompt));
  return answer;
}

Task<LoginResult> Login(Context context, AuthenticationMethod method, bool may_create) {
  CO_TRY(CheckOpen(context));
  if (IsQorvelEmailAccount(method)) {
    // The lambda holds copies of the context and the flag, because the prompt can call it long
    // after the command was started.
    co_return co_await AskForEmail(context, method, [=](LoginCredentials login) {
      return CreateOrRecoverAccountWithEmail(context, std::move(login), may_create);
    });
  }
  auto login = CO_TRY(co_await AskForLogin(context, method));
  auto result = co_await CreateOrRecoverAccount(context, std::move(login), may_create);
  // Somebody else may be the next to sign in, and has to be asked.
  const auto channel = context->FindLoginChannel(method);
  // There is no channel for the shared token, hence the null check. How the logout ends doesn't
  // matter; the caller gets the error of the failed login.
  if (!result.IsSuccessful() && channel) co_await channel->Logout().Ended();
  co_return result;
}

// Repeats the refresh until it succeeds or fails for a reason other than a security challenge. A
// challenge in the first round is resolved into a security login, which the second round sends
// along; a challenge that can't be resolved ends the command with that error.
Task<LoginResult> LoginAccount(Context context, AccountDetails account,
                               std::optional<SecurityLoginCredentials> security) {
  const auto track =
      context->Tracking->Steps(TrackQisAccount::GameAccount, TrackFlowState::Refresh);
  const std::int64_t install = account.InstallCredentials.Identifier;
  // Clears an earlier refusal, so that afterwards the entry tells only how this attempt went.
  // LoginLastUsed depends on that.
  context->RefusedInstalls.erase(install);
  while (true) {
    CO_TRY(CheckOpen(context));
    track(Step::Submit);
    const auto refreshed = co_await Refresh(context, account, security);
    if (refreshed.IsSuccessful()) {
      // The account may have been removed during the wait, and saving it now would bring it back.
      if (!context->Knows(account)) {
        co_return Fail(LoginErrorInfo{LoginError::Unknown}, "Signed out meanwhile.");
      }
      track(Step::Success);
      co_return context->SaveAndSetSession(refreshed.SuccessValue());
    }
    const auto& error = refreshed.ErrorInfo()->Error();
    if (error.Category != SecurityChallenge) {
      if (IsRefused(error.Category)) {
        context->RefusedInstalls.insert(install);
        if (context->IsCurrent(account)) co_await LogOutOfChannels(context, account);
        // Asked a second time because another account may have become current while the channels
        // logged out; its session must not be ended.
        if (context->IsCurrent(account)) context->EndSession();
      }
      track(Step::Fail, ToText(error.Category));
      co_return Fail(LoginErrorInfo{ToLoginError(error.Category)},
                     "Token issue failed: " + ToText(error.Category) +
                         (error.Category == InvalidQisToken ? " Can't verify qis auth token." : ""),
                     refreshed.ErrorInfo());
    }
    track(Step::Cancel);
    security = CO_TRY(co_await ResolveSecurityChallenge(context, error));
  }
}

Task<LoginResult> LoginLastUsed(Context context, std::function<Task<LoginResult>()> otherwise) {
  CO_TRY(CheckOpen(context));
  // A multimap keeps accounts whose tokens were issued at the same time, where a map would drop
  // one. It holds copies, so changes to the store during the waits don't disturb the loop.
  std::multimap<Engine::UtcTime, AccountDetails, std::greater<>> accounts;  // the newest first
  for (const auto& account : context->AccountStore->GetAccounts()) {
    accounts.emplace(account.QisToken.IssuedAt, account);
  }
  const auto is_refused = [&](const AccountDetails& account) {
    return context->RefusedInstalls.contains(account.InstallCredentials.Identifier);
  };
  for (const auto& [issued_at, account] : accounts) {
    const bool was_refused = is_refused(account);
    auto result = co_await LoginAccount(context, account);
    // An account is passed over only when it is refused twice in a row. With A newer than B, the
    // first refusal of A is returned as the result; at the next call A is refused again and B gets
    // its turn. If A then fails for another reason, such as a lost connection, that error is
    // returned and B isn't tried.
    if (!was_refused || !is_refused(account)) co_return result;
  }
  // Reached when there are no accounts or each of them was refused again.
  co_return co_await otherwise();
}

Task<LoginResult> FrictionlessAuthentication(Context context) {
  CO_TRY(CheckOpen(context));
  const auto login = co_await FindLogin(context);
  // Finding no login is not an error: the player simply starts with a new account.
  if (!login) co_return co_await CreateNewAccount(context);

  const auto track = context->Tracking->Steps(login->Type, TrackFlowState::FrictionlessChoice);
  track(Step::View);
  const auto choice = co_await context->Settings.HandleFrictionlessRecovery(login->Type);
  // Declining the found login leads to a new account, too, and not to a failed command.
  if (choice == FrictionlessRecoveryChoice::Cancel) {
    track(Step::Cancel);
    co_return co_await CreateNewAccount(context);
  }
  // The choice comes from a handler in the settings, so a value outside the two known ones ends in
  // an error instead of an unwanted account.
  if (choice != FrictionlessRecoveryChoice::RecoverOrCreateAttached) {
    track(Step::Fail, Format("Unknown: {0}", choice));
    co_return Fail(LoginErrorInfo{LoginError::Unknown, login},
                   Format("Unknown FrictionlessRecoveryChoice enum: {0}.", choice));
  }
  track(Step::Success);
  // The last argument allows a new account when none belongs to the login yet.
  co_return co_await CreateOrRecoverAccount(context, *login, true);
}

Task<Result<LogoutError>> Logout(Context context) {
  if (context->IsDisposed) co_return Fail(LogoutError::Preconditions);
  if (!context->Account) co_return Fail(LogoutError::NotLoggedIn);
  // Somebody else may sign in while the channels take their time.
  const AccountDetails account = *context->Account;
  co_await LogOutOfChannels(context, account);
  // Forgets the copied account and not whichever is current by now. Since channel failures are
  // ignored, the command succeeds once its two checks at the start are passed.
  context->Forget(account);
  co_return Result<LogoutError>::Success();
}

}  // namespace Qorvel::Authentication::Command
