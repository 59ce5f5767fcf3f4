#include "services/accounts/migration_flow.h"

#include <functional>
#include <optional>

namespace Qorvel::Authentication {

using Command::Context;
using Core::Format;
using Core::ToText;
using Core::Util::Fail;
using Core::Util::Result;
using Engine::Task;
using Qdk::Services::Identity::AccountCreated;
using Qdk::Services::Identity::IdentityReply;
using Qdk::Services::Identity::LoginCredentials;
using Qdk::Services::Identity::SecurityLoginCredentials;
using enum Qdk::Services::Identity::IdentityServiceErrorCategory;

namespace {

using Security = std::optional<SecurityLoginCredentials>;

/// Signs in to the account that `ask` gets, and answers security challenges on the way.
Task<LoginResult> SignIn(Context context, LoginCredentials login, std::string name,
                         std::function<IdentityReply<AccountCreated>(Security)> ask) {
  for (Security security;;) {
    CO_TRY(Command::CheckOpen(context));
    const auto created = co_await ask(security);
    if (created.IsSuccessful()) {
      co_return context->SaveAndSetSession(AccountDetails().With(created.SuccessValue()));
    }
    const auto info = created.ErrorInfo();
    const auto category = info->Error().Category;
    if (category == ExtLoginAttachedToDifferentAccount ||
        category == LoginAttachedToDifferentUserAccount) {
      co_return Fail(
          LoginErrorInfo{ToLoginError(category), login, ReadConflict(login, info->Error())},
          Format("{0} Attach conflict: {1}", name, category), info);
    }
    if (category != SecurityChallenge) {
      co_return Fail(LoginErrorInfo{ToLoginError(category), login},
                     Format("{0} failed with: {1}", name, category), info);
    }
    const auto answer = co_await Command::ResolveSecurityChallenge(context, info->Error());
    if (!answer.IsSuccessful()) {
      co_return Fail(answer.ErrorValue(), "Create account failed because of security challenge",
                     answer.ErrorInfo());
    }
    security = answer.SuccessValue();
  }
}

Task<LoginResult> WithoutConflict(Task<LoginResult> migration, const char* message) {
  const LoginResult result = co_await migration;
  if (result.IsSuccessful() || !result.ErrorValue().Conflict) co_return result;
  co_return Fail(LoginErrorInfo{LoginError::Unknown}, message, result.ErrorInfo());
}

}  // namespace

Task<LoginResult> MigrationFlow::Migrate(Credentials login,
                                         std::vector<Credentials> external_logins,
                                         bool partial_facebook_migration_enabled) {
  return WithoutConflict(
      MigrateV2(std::move(login), std::move(external_logins), partial_facebook_migration_enabled),
      "Migrate to QIS failed due to Attach conflict");
}

Task<LoginResult> MigrationFlow::RecoverAndMigrate(Credentials login) {
  return WithoutConflict(RecoverAndMigrateV2(std::move(login)),
                         "Recover and Migrate to QIS failed due to Attach conflict");
}

Task<LoginResult> MigrationFlow::MigrateV2(Credentials login,
                                           std::vector<Credentials> external_logins,
                                           bool partial_facebook_migration_enabled,
                                           Qdk::Services::Common::SharedSession session) {
  return SignIn(_context, login, "MigrateToQIS", [=, context = _context](Security security) {
    return context->IdentityService->Migrate(
        {.AuthLogin = login,
         .Locale = context->Settings.Locale,
         .ExternalLogins = external_logins,
         .PartialFacebookMigrationEnabled = partial_facebook_migration_enabled,
         .SecurityChallengeLogin = security,
         .CustomAttributes = context->Settings.CustomAttributes},
        security ? nullptr : session);
  });
}

Task<LoginResult> MigrationFlow::RecoverAndMigrateV2(Credentials login) {
  return SignIn(_context, login, "RecoverAndMigrateToQIS",
                [login, context = _context](Security security) {
                  return context->IdentityService->RecoverAndMigrate(
                      {.Login = login,
                       .SecurityChallengeLogin = security,
                       .Locale = context->Settings.Locale,
                       .CustomAttributes = context->Settings.CustomAttributes});
                });
}

Task<Result<MigrationFlow::Draft5Account, LoginErrorInfo>> MigrationFlow::RollbackQISToDraft5(
    std::string qis_token, std::string password) {
  CO_TRY(Command::CheckOpen(_context));
  const auto account = co_await _context->IdentityService->RollbackQISToDraft5(
      {.Token = std::move(qis_token), .Password = std::move(password)});
  if (account.IsSuccessful()) co_return account.SuccessValue();
  const auto category = account.ErrorInfo()->Error().Category;
  co_return Fail(LoginErrorInfo{ToLoginError(category)},
                 category == NoConnection ? "Rollback - no Internet connection."
                                          : "Rollback failed with: " + ToText(category),
                 account.ErrorInfo());
}

}  // namespace Qorvel::Authentication
