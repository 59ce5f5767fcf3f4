#include <utility>

#include "engine/runtime/plain_text.h"
#include "services/accounts/commands.h"
#include "services/accounts/email_address.h"
#include "services/accounts/email_verification.h"

namespace Qorvel::Authentication::Command {

using Core::ToText;
using Core::Util::Fail;
using Engine::Trimmed;
using enum Qdk::Services::Identity::IdentityServiceErrorCategory;
using Step = TrackPromptAction;

Task<LoginResult> CreateNewAccount(Context context, std::optional<LoginCredentials> login,
                                   std::optional<SecurityLoginCredentials> security) {
  const auto track = [&](TrackPromptAction action, AuthenticationFlowTracking::Context what = {}) {
    if (login) {
      context->Tracking->FlowStep(login->Type, TrackFlowState::Create, action, std::move(what));
    } else {
      context->Tracking->FlowStep(TrackQisAccount::GameAccount, TrackFlowState::Create, action,
                                  std::move(what));
    }
  };
  while (true) {
    CO_TRY(CheckOpen(context));
    track(Step::Submit);
    const auto created = co_await context->IdentityService->Create(
        {.Login = login,
         .SecurityChallengeLogin = security,
         .Locale = login ? context->Settings.Locale : "en_US",
         .CustomAttributes = context->Settings.CustomAttributes});
    if (created.IsSuccessful()) {
      track(Step::Success);
      const auto& account = created.SuccessValue();
      auto saved = context->SaveAndSetSession(AccountDetails().With(account));
      if (!context->Settings.VerifyOnCreate) co_return saved;
      co_return co_await VerifyNewEmail(context, std::move(saved), login,
                                        account.VerificationMethod);
    }
    const auto& error = created.ErrorInfo()->Error();
    if (error.Category != SecurityChallenge) {
      track(Step::Fail, ToText(error.Category));
      co_return Fail(LoginErrorInfo{ToLoginError(error.Category), login},
                     "Create account failed: " + ToText(error.Category), created.ErrorInfo());
    }
    track(Step::Cancel);
    const auto answer = co_await ResolveSecurityChallenge(context, error, login);
    if (!answer.IsSuccessful()) {
      if (login) co_return answer.PassOn();
      track(Step::Fail, ToText(answer.ErrorValue().LoginError));
      co_return Fail(answer.ErrorValue(), "Create account failed because of security challenge",
                     answer.ErrorInfo());
    }
    security = answer.SuccessValue();
  }
}

Task<LoginResult> CreateOrRecoverAccount(Context context, LoginCredentials login, bool may_create) {
  CO_TRY(CheckOpen(context));
  if (!may_create) co_return co_await RecoverExistingAccount(context, std::move(login), false);
  if (login.Type == AuthenticationMethod::QorvelEmailUnverified) {
    co_return co_await CreateNewAccount(context, std::move(login));
  }
  const auto exists = co_await context->IdentityService->GameAccountExists({.Login = login});
  if (!exists.IsSuccessful()) {
    const auto category = exists.ErrorInfo()->Error().Category;
    co_return Fail(LoginErrorInfo{ToLoginError(category), login},
                   "GameAccountExists() request failed: " + ToText(category), exists.ErrorInfo());
  }
  if (!exists.SuccessValue()) co_return co_await CreateNewAccount(context, std::move(login));
  context->Tracking->FlowStep(login.Type, TrackFlowState::AccountRecovery, Step::View);
  co_return co_await RecoverExistingAccount(context, std::move(login), true);
}

Task<LoginResult> CreateOrRecoverAccountWithEmail(Context context, LoginCredentials login,
                                                  bool may_create) {
  co_return co_await WithVerifiedEmail(
      context, std::move(login), EmailAction::Login, [=](LoginCredentials verified) {
        return CreateOrRecoverAccount(context, std::move(verified), may_create);
      });
}

Task<LoginResult> RecoverExistingAccount(Context context, LoginCredentials login, bool may_create) {
  const auto track = context->Tracking->Steps(login.Type, TrackFlowState::AccountRecovery);
  if (IsQorvelEmailAccount(login.Type) && Trimmed(login.Secret.value_or("")).empty()) {
    track(Step::Fail, "Invalid login credentials");
    co_return Fail(LoginErrorInfo{LoginError::Unknown, login},
                   "Invalid login credentials for account recovery.");
  }
  for (std::optional<SecurityLoginCredentials> security;;) {
    CO_TRY(CheckOpen(context));
    track(Step::Submit);
    const auto recovered = co_await context->IdentityService->Recover(
        {.Login = login,
         .SecurityChallengeLogin = security,
         .Locale = context->Settings.Locale,
         .CustomAttributes = context->Settings.CustomAttributes});
    if (recovered.IsSuccessful()) {
      track(Step::Success);
      co_return context->SaveAndSetSession(AccountDetails().With(recovered.SuccessValue()));
    }
    const auto& error = recovered.ErrorInfo()->Error();
    if (error.Category == NotFound && may_create) {
      co_return co_await CreateNewAccount(context, std::move(login), security);
    }
    if (error.Category != SecurityChallenge) {
      track(Step::Fail, ToText(error.Category));
      const auto login_error = error.Category == UndeliverableEmailAddress
                                   ? LoginError::RecoveringUndeliverableEmailAddress
                                   : ToLoginError(error.Category);
      co_return Fail(LoginErrorInfo{login_error, login},
                     "Error while attempting to recover the account:" + ToText(error.Category),
                     recovered.ErrorInfo());
    }
    const auto answer = co_await ResolveSecurityChallenge(context, error);
    if (!answer.IsSuccessful()) {
      track(Step::Fail, answer.ErrorInfo()->Message());
      auto failure = answer.ErrorValue();
      if (failure.LoginError != LoginError::UndeliverableEmailAddress) co_return answer.PassOn();
      failure.LoginError = LoginError::RecoveringUndeliverableEmailAddress;
      co_return Fail(failure, answer.ErrorInfo()->Message());
    }
    track(Step::Cancel);
    security = answer.SuccessValue();
    may_create = false;
  }
}

Task<LoginResult> RecoverWithCredentials(Context context, InstallCredentials credentials) {
  CO_TRY(CheckOpen(context));
  const auto track = context->Tracking->Steps(TrackQisAccount::GameAccount,
                                              TrackFlowState::RecoverWithCredentials);
  track(Step::Submit);
  const auto recovered = co_await context->IdentityService->RecoverWithCredentials(
      {.InstallCredentials = credentials, .CustomAttributes = context->Settings.CustomAttributes});
  if (recovered.IsSuccessful()) {
    track(Step::Success);
    AccountDetails account;
    account.InstallCredentials = std::move(credentials);
    co_return context->SaveAndSetSession(account.With(recovered.SuccessValue()));
  }
  const auto category = recovered.ErrorInfo()->Error().Category;
  track(Step::Fail, ToText(category));
  if (category == SecurityChallenge) {
    co_return Fail(LoginErrorInfo{LoginError::Preconditions},
                   "Received Security Challenge. The account is not anonymous. Call Login method "
                   "instead.",
                   recovered.ErrorInfo());
  }
  co_return Fail(LoginErrorInfo{ToLoginError(category)},
                 "Error while attempting to recover the account.", recovered.ErrorInfo());
}

}  // namespace Qorvel::Authentication::Command
