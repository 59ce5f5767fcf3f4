#pragma once

#include <string>
#include <string_view>

#include "core/json/json.h"
#include "core/json/record_json.h"

namespace Qorvel::Qdk::Services::Identity {

/// What kind of failure it was. The service has finer codes; several make one category.
enum class IdentityServiceErrorCategory {
  Unknown,
  PreconditionFailure,
  InvalidAppId,
  AuthMalformed,
  ExternalLoginNotAttached,
  InvalidExtToken,
  Secure,
  NotFound,
  Inactive,
  ExtLoginAttachedToDifferentAccount,
  AuthMethodAlreadyAttached,
  ServerInternal,
  MalformedRequest,
  RequestParseException,
  SecurityChallenge,
  LoginAttachedToDifferentUserAccount,
  NoConnection,
  MigrationFailed,
  InvalidEmailAddress,
  InvalidAuthCode,
  AccountAlreadyExists,
  EmailUpdateRequestExpired,
  InvalidCaptcha,
  RequestDenied,
  InvalidInstallCredentials,
  ExternalServiceFailure,
  AlreadyVerified,
  ExpiredExtToken,
  AccessDenied,
  AnonymousAccount,
  FbMappingNotFound,
  ExtLoginNotConnected,
  AccountNotAttached,
  InvalidExtLoginQid,
  InvalidAdvertisingMetadata,
  InvalidSsoToken,
  InvalidQisToken,
  InvalidAuthType,
  MissingPassword,
  RecoverVerifiedAccountWithPasswordFailed,
  InvalidPassword,
  EmailNotFound,
  NoProviderLoginAttached,
  NoPasswordAttached,
  UndeliverableEmailAddress,
  AccountVerificationFailed,
  MigratingAccountExists,
  MigrationQidMismatch,
  RollbackFailed,
  AttachDiffDraftFailed,
  PasswordTypeNotSupported,
  SessionExpired,
  Incomplete,
  Canceled,
  InvalidSession,
  PasswordUnchanged,
  PasswordMalformed,
  PlatformAuthConflict,
  EmailAuthTokenExpired,
  AuthCodeExpired,
  AuthCodeNotFound,
  AuthCodeMaxAttempts,
  AccountBanned,
  AccountBanNotFound,
  ConfirmationRequest,
  ConfirmationInvalid,
  SiwaAlreadyMigrated,
  MigrationCredentialsExist,
  ServiceError
};

/// The category of one of the service's codes: "qis.account.banned" is `AccountBanned`. `Unknown`
/// for codes that came later than this program.
IdentityServiceErrorCategory CategoryOf(std::string_view code);

inline constexpr struct {
  bool Read(const Core::JsonUtil::JsonValue& json, IdentityServiceErrorCategory& category) const {
    const auto* code = json.As<std::string>();
    category = code && !code->empty() ? CategoryOf(*code)
                                      : IdentityServiceErrorCategory::RequestParseException;
    return true;
  }
} AsCategory;

/// A text as it is, anything else as JSON.
inline constexpr struct {
  bool Read(const Core::JsonUtil::JsonValue& json, std::string& text) const {
    const auto* plain = json.As<std::string>();
    text = plain ? *plain : Core::JsonUtil::Json::Serialize(json);
    return true;
  }
} AsJsonText;

/// Why the service, or the way to it, has failed.
struct IdentityServiceError {
  int Code = 0;
  IdentityServiceErrorCategory Category = IdentityServiceErrorCategory::Unknown;
  std::string Message;
  /// More about it, as JSON: who owns a login, how to answer a challenge.
  std::string Detail;

  static void Members(auto& r, auto&& member) {
    member("code", r.Code);
    member("category", r.Category, AsCategory);
    member("message", r.Message);
    member("detail", r.Detail, AsJsonText);
  }

  std::string ToString() const { return Core::Format("{0} {1}: {2}", Code, Category, Message); }
};

}  // namespace Qorvel::Qdk::Services::Identity
