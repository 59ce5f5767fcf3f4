#pragma once

#include <optional>
#include <string>

#include "core/results/result.h"
#include "services/accounts/identity/identity_error.h"
#include "services/accounts/storage/account_details.h"

namespace Qorvel::Authentication {

enum class LoginError {
  Unknown,
  Preconditions,
  ChannelNotConfigured,
  ChannelFailedLogin,
  SecuringCanceledLogin,
  Impersonating,
  InvalidEmailAddress,
  NoLoginAvailable,
  EmailUpdateRequestExpired,
  SecurityChallenge,
  AuthMethodAlreadyAttached,
  NoConnection,
  InvalidExtToken,
  InvalidAuthToken,
  ChannelNotSupported,
  AccountNotFound,
  RequestAuthCodeError,
  InvalidVerificationMethod,
  CaptchaVerificationFailed,
  RequestDenied,
  InvalidInstallCredentials,
  UndeliverableEmailAddress,
  RecoveringUndeliverableEmailAddress,
  DataMalformed,
  SecondaryDeviceLoginInitializationFailed,
  UnresolvableAttachConflict,
  CredentialsFailure,
  ConfirmationInvalid,
  MigrationCredentialsExist,
  AccountInactive,
  AccountBanned,
  InvalidSession,
  Expired,
  ServerInternal,
  ServiceError
};

/// Why an e-mail code was not sent or not accepted.
enum class AuthSecretError {
  Unknown,
  Invalid,
  NotFound,
  Inactive,
  ServerInternal,
  Expired,
  Cancel,
  Preconditions,
  RequestDenied,
  InvalidEmailAddress,
  UndeliverableEmailAddress,
  AttachConflict,
  NoConnection,
  AccountBanned,
  InvalidAuthToken,
  DataMalformed,
  InvalidVerificationMethod,
  ServiceError
};

enum class LogoutError { Unknown, Preconditions, NotLoggedIn };

enum class VerifyError {
  Unknown,
  Preconditions,
  AlreadyVerified,
  NotVerifiable,
  ServiceError,
  UndeliverableEmailAddress,
  Cancelled
};

LoginError ToLoginError(Qdk::Services::Identity::IdentityServiceErrorCategory category);
AuthSecretError ToAuthSecretError(Qdk::Services::Identity::IdentityServiceErrorCategory category);
AuthSecretError ToAuthSecretError(LoginError error);

/// The login belongs to another account.
struct AttachConflict {
  Qdk::Services::Identity::LoginCredentials LoginCredentials;
  /// The owner of the login, if the service tells.
  std::optional<Qdk::Services::Common::Pid> PlayerId;
};

AttachConflict ReadConflict(Qdk::Services::Identity::LoginCredentials login,
                            const Qdk::Services::Identity::IdentityServiceError& error);

struct LoginErrorInfo {
  Authentication::LoginError LoginError{};
  /// The credentials that failed.
  std::optional<Qdk::Services::Identity::LoginCredentials> LoginCredentials{};
  /// Set when a login could not be attached because it belongs to another account.
  std::optional<AttachConflict> Conflict{};

  std::string ToString() const {
    return Core::Format("LoginError: {0}, LoginCredentials: {1}", LoginError, LoginCredentials);
  }
};

/// The current account, or why the sign-in failed.
using LoginResult = Core::Util::Result<AccountDetails, LoginErrorInfo>;

}  // namespace Qorvel::Authentication
