#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/json/json.h"
#include "core/json/parse_exception.h"
#include "core/json/record_json.h"

namespace Qorvel::Qdk::Services::Identity {

/// The kinds of errors. Most have several error codes.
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

/// Finds the category of an error code, such as "qis.account.banned".
IdentityServiceErrorCategory CategoryOf(std::string_view code);
/// The first error code of a category, or "unknown".
std::string_view CodeOf(IdentityServiceErrorCategory category);

inline constexpr struct {
  bool Read(const Core::JsonUtil::JsonValue& json, IdentityServiceErrorCategory& category) const {
    const auto* code = json.As<std::string>();
    category = code && !code->empty() ? CategoryOf(*code)
                                      : IdentityServiceErrorCategory::RequestParseException;
    return true;
  }
  Core::JsonUtil::JsonValue Write(IdentityServiceErrorCategory category) const {
    return std::string(CodeOf(category));
  }
} AsCategory;

/// Keeps a text as it is, and anything else as JSON text.
inline constexpr struct {
  bool Read(const Core::JsonUtil::JsonValue& json, std::string& text) const {
    const auto* plain = json.As<std::string>();
    text = plain ? *plain : Core::JsonUtil::Json::Serialize(json);
    return true;
  }
} AsJsonText;

/// An error of the service, or of the connection to it.
struct IdentityServiceError {
  int Code = 0;
  IdentityServiceErrorCategory Category = IdentityServiceErrorCategory::Unknown;
  std::string Message;
  /// JSON with details, such as the owner of a login.
  std::string Detail;

  static void Members(auto& r, auto&& member) {
    member("code", r.Code);
    member("category", r.Category, AsCategory);
    member("message", r.Message);
    member("detail", r.Detail, AsJsonText);
  }

  /// None when the detail is missing, or something else.
  template <class T>
  std::optional<T> ReadDetail() const {
    try {
      return FromJson<T>(Detail);
    } catch (const Core::JsonUtil::ParseException&) {
      return {};
    }
  }

  std::string ToString() const { return Core::Format("{0} {1}: {2}", Code, Category, Message); }
};

}  // namespace Qorvel::Qdk::Services::Identity
