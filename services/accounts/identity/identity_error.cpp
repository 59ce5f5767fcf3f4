#include "services/accounts/identity/identity_error.h"

#include <algorithm>
#include <utility>

namespace Qorvel::Qdk::Services::Identity {

namespace {

using enum IdentityServiceErrorCategory;
using CodeAndCategory = std::pair<std::string_view, IdentityServiceErrorCategory>;

constexpr CodeAndCategory Codes[] = {
    {"qis.request.invalidAppId", InvalidAppId},
    {"qis.auth.malformed", AuthMalformed},
    {"qis.emailAuth.malformed", AuthMalformed},
    {"qis.auth.extLoginNotAttached", ExternalLoginNotAttached},
    {"qis.auth.invalidExtToken", InvalidExtToken},
    {"qis.auth.accountSecure", Secure},
    {"qis.gdpr.account.accountNotFound", NotFound},
    {"qis.account.accountNotFound", NotFound},
    {"qis.qua.accountNotFound", NotFound},
    {"qis.preauth.accountNotFound", NotFound},
    {"qis.auth.accountInactive", Inactive},
    {"qis.account.extLoginAttachedToDifferentAccount", ExtLoginAttachedToDifferentAccount},
    {"qis.account.sameProviderExtLoginAlreadyAttached", AuthMethodAlreadyAttached},
    {"qis.userAccount.emailAlreadyAttached", AuthMethodAlreadyAttached},
    {"qis.userAccount.facebookAlreadyAttached", AuthMethodAlreadyAttached},
    {"qis.userAccount.siwaAlreadyAttached", AuthMethodAlreadyAttached},
    {"qis.server.internalError", ServerInternal},
    {"qis.server.mysqlError", ServerInternal},
    {"qis.request.malformed", MalformedRequest},
    {"qis.appId.invalidOperation", MalformedRequest},
    {"qis.auth.inputNotAccepted", MalformedRequest},
    {"qis.auth.securityChallenge", SecurityChallenge},
    {"qis.emailAuth.securityChallenge", SecurityChallenge},
    {"qis.qua.loginAttachedToDifferentUserAccount", LoginAttachedToDifferentUserAccount},
    {"qis.migration.failed", MigrationFailed},
    {"qis.userAccount.invalidEmailAddress", InvalidEmailAddress},
    {"qis.emailAuth.invalidEmailAddress", InvalidEmailAddress},
    {"qis.auth.codeInvalid", InvalidAuthCode},
    {"qis.emailAuth.authCodeInvalid", InvalidAuthCode},
    {"qis.qua.exists", AccountAlreadyExists},
    {"qis.account.exists", AccountAlreadyExists},
    {"qis.userAccount.emailUpdateRequestExpired", EmailUpdateRequestExpired},
    {"qis.auth.invalidCaptcha", InvalidCaptcha},
    {"qis.emailAuth.invalidCaptcha", InvalidCaptcha},
    {"qis.request.denied", RequestDenied},
    {"qis.auth.invalidAccountCredentials", InvalidInstallCredentials},
    {"qis.server.externalServiceFailure", ExternalServiceFailure},
    {"qis.server.externalServiceTimeout", ExternalServiceFailure},
    {"qis.userAccount.emailAlreadyVerified", AlreadyVerified},
    {"qis.auth.expiredExtToken", ExpiredExtToken},
    {"qis.auth.accessDenied", AccessDenied},
    {"qis.auth.accountAnon", AnonymousAccount},
    {"qis.account.fbMappingNotFound", FbMappingNotFound},
    {"qis.account.extLoginNotConnected", ExtLoginNotConnected},
    {"qis.qua.accountNotAttached", AccountNotAttached},
    {"qis.extLoginQid.invalid", InvalidExtLoginQid},
    {"qis.adv.metadata.invalid", InvalidAdvertisingMetadata},
    {"qis.sso.invalid", InvalidSsoToken},
    {"qis.token.invalid", InvalidQisToken},
    {"qis.preauthtoken.invalid", InvalidQisToken},
    {"qis.invalid.auth.type", InvalidAuthType},
    {"qis.recover.invalid.pwdMissing", MissingPassword},
    {"qis.recover.invalid.pwdVerified", RecoverVerifiedAccountWithPasswordFailed},
    {"qis.auth.passwordInvalid", InvalidPassword},
    {"qis.userAccount.emailNotFound", EmailNotFound},
    {"qis.userAccount.noEmailAttached", NoProviderLoginAttached},
    {"qis.userAccount.noFacebookAttached", NoProviderLoginAttached},
    {"qis.userAccount.noSiwaAttached", NoProviderLoginAttached},
    {"qis.userAccount.noOtherAuthAttached", NoProviderLoginAttached},
    {"qis.userAccount.noPasswordAttached", NoPasswordAttached},
    {"qis.userAccount.undeliverableEmailAddress", UndeliverableEmailAddress},
    {"qis.emailAuth.undeliverableEmailAddress", UndeliverableEmailAddress},
    {"qis.userAccount.verificationFailed", AccountVerificationFailed},
    {"qis.migration.accountExists", MigratingAccountExists},
    {"qis.migration.qidmismatch", MigrationQidMismatch},
    {"qis.rollback.failed", RollbackFailed},
    {"qis.attach.failed", AttachDiffDraftFailed},
    {"qis.auth.passwordTypeNotSupported", PasswordTypeNotSupported},
    {"qis.session.expired", SessionExpired},
    {"qis.operation.incomplete", Incomplete},
    {"qis.operation.cancel", Canceled},
    {"qis.session.notValid", InvalidSession},
    {"qis.auth.passwordUnchanged", PasswordUnchanged},
    {"qis.auth.passwordMalformed", PasswordMalformed},
    {"qis.account.platformAuthConflict", PlatformAuthConflict},
    {"qis.emailAuth.tokenExpired", EmailAuthTokenExpired},
    {"qis.auth.codeExpired", AuthCodeExpired},
    {"qis.emailAuth.authCodeNotFound", AuthCodeNotFound},
    {"qis.auth.authCodeNotFound", AuthCodeNotFound},
    {"qis.auth.maxInvalidAttempts", AuthCodeMaxAttempts},
    {"qis.account.banned", AccountBanned},
    {"qis.account.banNotFound", AccountBanNotFound},
    {"qis.account.confirmationRequest", ConfirmationRequest},
    {"qis.account.confirmationInvalid", ConfirmationInvalid},
    {"qis.userAccount.siwaAlreadyMigrated", SiwaAlreadyMigrated},
    {"qis.migration.credentialsExist", MigrationCredentialsExist},
    {"qis.crl.qid.invalidSn", ServiceError},
    {"qis.crl.qid.notFound", ServiceError},
    {"qis.crl.qua.qidAlreadyExist", ServiceError},
    {"qis.crl.qua.nonCrlAccountFound", ServiceError},
    {"qis.auth.snIdMismatch", ServiceError},
    {"qis.request.deviceLimitExceeded", ServiceError},
    {"qis.request.deviceConflict", ServiceError},
    {"qis.request.deviceMismatch", ServiceError},
    {"qis.request.deviceOrigIdInvalid", ServiceError},
    {"qis.request.invalidDeviceDeletion", ServiceError},
    {"qis.auth.accountCreateLimitReached", ServiceError},
};

}  // namespace

IdentityServiceErrorCategory CategoryOf(std::string_view code) {
  const auto* const known = std::ranges::find(Codes, code, &CodeAndCategory::first);
  return known == std::end(Codes) ? Unknown : known->second;
}

std::string_view CodeOf(IdentityServiceErrorCategory category) {
  const auto* const known = std::ranges::find(Codes, category, &CodeAndCategory::second);
  return known == std::end(Codes) ? "unknown" : known->first;
}

}  // namespace Qorvel::Qdk::Services::Identity
