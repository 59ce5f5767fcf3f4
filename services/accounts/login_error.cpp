#include "services/accounts/login_error.h"

#include <algorithm>
#include <utility>

#include "services/accounts/identity/identity_replies.h"

namespace Qorvel::Authentication {

using Qdk::Services::Identity::IdentityServiceErrorCategory;

namespace {

using Login = LoginError;
using Secret = AuthSecretError;
using enum IdentityServiceErrorCategory;

struct CategoryMeaning {
  IdentityServiceErrorCategory Key;
  LoginError ForLogin;
  AuthSecretError ForSecret;
};
constexpr CategoryMeaning Categories[] = {
    {Unknown, Login::ServiceError, Secret::ServiceError},
    {PreconditionFailure, Login::Preconditions, Secret::Preconditions},
    {InvalidAppId, Login::DataMalformed, Secret::DataMalformed},
    {AuthMalformed, Login::DataMalformed, Secret::DataMalformed},
    {ExternalLoginNotAttached, Login::DataMalformed, Secret::DataMalformed},
    {InvalidExtToken, Login::InvalidExtToken, Secret::DataMalformed},
    {Secure, Login::DataMalformed, Secret::DataMalformed},
    {NotFound, Login::AccountNotFound, Secret::NotFound},
    {Inactive, Login::AccountInactive, Secret::Inactive},
    {ExtLoginAttachedToDifferentAccount, Login::AuthMethodAlreadyAttached, Secret::AttachConflict},
    {AuthMethodAlreadyAttached, Login::AuthMethodAlreadyAttached, Secret::AttachConflict},
    {ServerInternal, Login::ServerInternal, Secret::ServerInternal},
    {MalformedRequest, Login::DataMalformed, Secret::DataMalformed},
    {RequestParseException, Login::DataMalformed, Secret::DataMalformed},
    {SecurityChallenge, Login::SecurityChallenge, Secret::Preconditions},
    {LoginAttachedToDifferentUserAccount, Login::AuthMethodAlreadyAttached, Secret::AttachConflict},
    {NoConnection, Login::NoConnection, Secret::NoConnection},
    {MigrationFailed, Login::ServiceError, Secret::DataMalformed},
    {InvalidEmailAddress, Login::InvalidEmailAddress, Secret::InvalidEmailAddress},
    {InvalidAuthCode, Login::RequestAuthCodeError, Secret::Invalid},
    {AccountAlreadyExists, Login::AuthMethodAlreadyAttached, Secret::AttachConflict},
    {EmailUpdateRequestExpired, Login::EmailUpdateRequestExpired, Secret::Expired},
    {InvalidCaptcha, Login::CaptchaVerificationFailed, Secret::Invalid},
    {RequestDenied, Login::RequestDenied, Secret::RequestDenied},
    {InvalidInstallCredentials, Login::InvalidInstallCredentials, Secret::DataMalformed},
    {ExternalServiceFailure, Login::ServerInternal, Secret::ServerInternal},
    {AlreadyVerified, Login::Preconditions, Secret::Invalid},
    {ExpiredExtToken, Login::DataMalformed, Secret::DataMalformed},
    {AccessDenied, Login::DataMalformed, Secret::DataMalformed},
    {AnonymousAccount, Login::DataMalformed, Secret::DataMalformed},
    {FbMappingNotFound, Login::DataMalformed, Secret::DataMalformed},
    {ExtLoginNotConnected, Login::DataMalformed, Secret::DataMalformed},
    {AccountNotAttached, Login::AccountNotFound, Secret::DataMalformed},
    {InvalidExtLoginQid, Login::DataMalformed, Secret::DataMalformed},
    {InvalidAdvertisingMetadata, Login::DataMalformed, Secret::DataMalformed},
    {InvalidSsoToken, Login::DataMalformed, Secret::DataMalformed},
    {InvalidQisToken, Login::InvalidAuthToken, Secret::InvalidAuthToken},
    {InvalidAuthType, Login::DataMalformed, Secret::DataMalformed},
    {MissingPassword, Login::DataMalformed, Secret::DataMalformed},
    {RecoverVerifiedAccountWithPasswordFailed, Login::DataMalformed, Secret::DataMalformed},
    {InvalidPassword, Login::DataMalformed, Secret::DataMalformed},
    {EmailNotFound, Login::DataMalformed, Secret::DataMalformed},
    {NoProviderLoginAttached, Login::DataMalformed, Secret::DataMalformed},
    {NoPasswordAttached, Login::DataMalformed, Secret::DataMalformed},
    {UndeliverableEmailAddress, Login::UndeliverableEmailAddress,
     Secret::UndeliverableEmailAddress},
    {AccountVerificationFailed, Login::Preconditions, Secret::Invalid},
    {MigratingAccountExists, Login::ServiceError, Secret::DataMalformed},
    {MigrationQidMismatch, Login::ServiceError, Secret::DataMalformed},
    {RollbackFailed, Login::ServiceError, Secret::DataMalformed},
    {AttachDiffDraftFailed, Login::ServiceError, Secret::DataMalformed},
    {PasswordTypeNotSupported, Login::DataMalformed, Secret::DataMalformed},
    {SessionExpired, Login::Expired, Secret::Expired},
    {Incomplete, Login::Unknown, Secret::Preconditions},
    {Canceled, Login::Unknown, Secret::Cancel},
    {InvalidSession, Login::InvalidSession, Secret::Invalid},
    {PasswordUnchanged, Login::DataMalformed, Secret::DataMalformed},
    {PasswordMalformed, Login::DataMalformed, Secret::DataMalformed},
    {PlatformAuthConflict, Login::DataMalformed, Secret::DataMalformed},
    {EmailAuthTokenExpired, Login::Unknown, Secret::Expired},
    {AuthCodeExpired, Login::RequestAuthCodeError, Secret::Expired},
    {AuthCodeNotFound, Login::RequestAuthCodeError, Secret::Invalid},
    {AuthCodeMaxAttempts, Login::RequestAuthCodeError, Secret::Invalid},
    {AccountBanned, Login::AccountBanned, Secret::AccountBanned},
    {AccountBanNotFound, Login::DataMalformed, Secret::DataMalformed},
    {ConfirmationRequest, Login::Preconditions, Secret::Preconditions},
    {ConfirmationInvalid, Login::ConfirmationInvalid, Secret::DataMalformed},
    {SiwaAlreadyMigrated, Login::DataMalformed, Secret::DataMalformed},
    {MigrationCredentialsExist, Login::MigrationCredentialsExist, Secret::DataMalformed},
    {ServiceError, Login::ServiceError, Secret::ServiceError},
};

struct LoginMeaning {
  LoginError Key;
  AuthSecretError ForSecret;
};
constexpr LoginMeaning Logins[] = {
    {Login::Unknown, Secret::Unknown},
    {Login::Preconditions, Secret::Preconditions},
    {Login::ChannelNotConfigured, Secret::Preconditions},
    {Login::ChannelFailedLogin, Secret::DataMalformed},
    {Login::SecuringCanceledLogin, Secret::Cancel},
    {Login::Impersonating, Secret::DataMalformed},
    {Login::InvalidEmailAddress, Secret::InvalidEmailAddress},
    {Login::NoLoginAvailable, Secret::Preconditions},
    {Login::EmailUpdateRequestExpired, Secret::Expired},
    {Login::SecurityChallenge, Secret::Preconditions},
    {Login::AuthMethodAlreadyAttached, Secret::AttachConflict},
    {Login::NoConnection, Secret::NoConnection},
    {Login::InvalidExtToken, Secret::DataMalformed},
    {Login::InvalidAuthToken, Secret::InvalidAuthToken},
    {Login::ChannelNotSupported, Secret::Preconditions},
    {Login::AccountNotFound, Secret::NotFound},
    {Login::RequestAuthCodeError, Secret::Invalid},
    {Login::InvalidVerificationMethod, Secret::InvalidVerificationMethod},
    {Login::CaptchaVerificationFailed, Secret::DataMalformed},
    {Login::RequestDenied, Secret::RequestDenied},
    {Login::InvalidInstallCredentials, Secret::DataMalformed},
    {Login::UndeliverableEmailAddress, Secret::UndeliverableEmailAddress},
    {Login::RecoveringUndeliverableEmailAddress, Secret::UndeliverableEmailAddress},
    {Login::DataMalformed, Secret::DataMalformed},
    {Login::SecondaryDeviceLoginInitializationFailed, Secret::Preconditions},
    {Login::UnresolvableAttachConflict, Secret::AttachConflict},
    {Login::CredentialsFailure, Secret::Preconditions},
    {Login::ConfirmationInvalid, Secret::DataMalformed},
    {Login::MigrationCredentialsExist, Secret::DataMalformed},
    {Login::AccountInactive, Secret::Inactive},
    {Login::AccountBanned, Secret::AccountBanned},
    {Login::InvalidSession, Secret::DataMalformed},
    {Login::Expired, Secret::Expired},
    {Login::ServerInternal, Secret::ServerInternal},
    {Login::ServiceError, Secret::ServiceError},
};

/// Whether the index of each row is the number of its key.
constexpr bool IsInOrder(const auto& table) {
  return std::ranges::all_of(
      table, [&](const auto& row) { return &row - table == static_cast<std::ptrdiff_t>(row.Key); });
}
static_assert(IsInOrder(Categories) && IsInOrder(Logins));

}  // namespace

LoginError ToLoginError(IdentityServiceErrorCategory category) {
  return Categories[static_cast<std::size_t>(category)].ForLogin;
}

AuthSecretError ToAuthSecretError(IdentityServiceErrorCategory category) {
  return Categories[static_cast<std::size_t>(category)].ForSecret;
}

AuthSecretError ToAuthSecretError(LoginError error) {
  return Logins[static_cast<std::size_t>(error)].ForSecret;
}

AttachConflict ReadConflict(Qdk::Services::Identity::LoginCredentials login,
                            const Qdk::Services::Identity::IdentityServiceError& error) {
  const auto details = error.ReadDetail<Qdk::Services::Identity::AttachConflictDetails>();
  return {std::move(login), details ? details->RemotePlayerId : std::nullopt};
}

}  // namespace Qorvel::Authentication
