#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "services/accounts/identity/credentials.h"
#include "services/identifiers.h"

/// Requests to the identity service.
namespace Qorvel::Qdk::Services::Identity {

/// Facts about the game and the device.
using CustomAttributes = std::map<std::string, std::string>;

/// What an e-mail code is for.
enum class AuthContext { Create, Recover, SecurityChallenge, ChangeEmail, Verify, CreateOrRecover };
constexpr auto EnumTexts(AuthContext) {
  return std::array{"CREATE",       "RECOVER", "SECURITY_CHALLENGE",
                    "CHANGE_EMAIL", "VERIFY",  "CREATE_OR_RECOVER"};
}

struct AdvertisementIdentifier {
  enum class Kind { Idfa, Idfv, AndroidId, GoogleAdvertisingId };
  friend constexpr auto EnumTexts(Kind) {
    return std::array{"idfa", "idfv", "android_id", "goog_adv_id"};
  }

  Kind Type{};
  std::string Id;

  static void Members(auto& r, auto&& member) {
    member("type", r.Type);
    member("id", r.Id);
  }
};

/// The request of most end points. Each needs other members.
struct AccountRequest {
  std::optional<LoginCredentials> Login;
  std::optional<SecurityLoginCredentials> SecurityChallengeLogin;
  std::optional<std::string> Locale;
  std::optional<bool> MarketingOptIn;
  std::optional<std::vector<AdvertisementIdentifier>> AdvMetadata;
  std::optional<Identity::InstallCredentials> InstallCredentials;
  std::optional<AuthContext> Context;
  std::optional<std::string> SsoToken;
  std::optional<Identity::CustomAttributes> CustomAttributes;

  static void Members(auto& r, auto&& member) {
    member("login", r.Login);
    member("security_challenge_login", r.SecurityChallengeLogin);
    member("locale", r.Locale);
    member("marketing_opt_in", r.MarketingOptIn);
    member("adv_metadata", r.AdvMetadata);
    member("install_credentials", r.InstallCredentials);
    member("context", r.Context);
    member("sso_token", r.SsoToken, Masked);
    member("custom_attributes", r.CustomAttributes);
  }
};

struct RefreshRequest {
  Identity::InstallCredentials InstallCredentials;
  std::optional<SecurityLoginCredentials> SecurityChallengeLogin;
  std::optional<std::string> SsoToken;
  std::string Token;
  std::optional<Identity::CustomAttributes> CustomAttributes;

  static void Members(auto& r, auto&& member) {
    member("install_credentials", r.InstallCredentials);
    member("security_challenge_login", r.SecurityChallengeLogin);
    member("sso_token", r.SsoToken, Masked);
    member("token", r.Token, Masked);
    member("custom_attributes", r.CustomAttributes);
  }
};

struct AccountsRequest {
  std::vector<LoginCredentials> Logins;

  static void Members(auto& r, auto&& member) { member("logins", r.Logins); }
};

struct ImpersonateRequest {
  std::string AppId;
  Common::Pid PlayerId;

  static void Members(auto& r, auto&& member) {
    member("app_id", r.AppId);
    member("qid", r.PlayerId, AsText);
  }
};

struct EmailAuthRequest {
  std::string Email;
  std::optional<std::string> AuthCode;
  std::optional<std::string> Locale;
  std::optional<std::string> CaptchaToken;
  std::optional<AuthContext> Context;

  static void Members(auto& r, auto&& member) {
    member("email", r.Email);
    member("auth_code", r.AuthCode, Masked);
    member("locale", r.Locale);
    member("captcha_token", r.CaptchaToken, Masked);
    member("context", r.Context);
  }
};

struct MigrateRequest {
  LoginCredentials AuthLogin;
  std::optional<std::string> Locale;
  std::vector<LoginCredentials> ExternalLogins;
  bool PartialFacebookMigrationEnabled = false;
  std::optional<SecurityLoginCredentials> SecurityChallengeLogin;
  std::optional<Identity::CustomAttributes> CustomAttributes;

  static void Members(auto& r, auto&& member) {
    member("auth_login", r.AuthLogin);
    member("locale", r.Locale);
    member("external_logins", r.ExternalLogins);
    member("partial_facebook_migration_enabled", r.PartialFacebookMigrationEnabled);
    member("security_challenge_login", r.SecurityChallengeLogin);
    member("custom_attributes", r.CustomAttributes);
  }
};

struct RollbackRequest {
  std::string Token;
  std::string Password;

  static void Members(auto& r, auto&& member) {
    member("token", r.Token, Masked);
    member("password", r.Password, Masked);
  }
};

struct WebAuthRequest {
  std::optional<std::string> PreAuthToken;
  std::optional<LoginCredentials> Login;
  std::optional<std::string> QisToken;
  std::optional<LoginCredentials> PlatformLogin;

  static void Members(auto& r, auto&& member) {
    member("pre_auth_token", r.PreAuthToken, Masked);
    member("login", r.Login);
    member("qis_token", r.QisToken, Masked);
    member("platform_login", r.PlatformLogin);
  }
};

}  // namespace Qorvel::Qdk::Services::Identity
