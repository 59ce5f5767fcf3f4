#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "services/accounts/identity/account.h"

/// Answers of the identity service that are not accounts.
namespace Qorvel::Qdk::Services::Identity {

/// The ways to answer a security challenge.
struct SecurityChallengeInfo {
  struct Option {
    std::string Id;
    std::string Label;

    static void Members(auto& r, auto&& member) {
      member("id", r.Id);
      member("label", r.Label);
    }
  };

  std::optional<Option> FaceboookId;
  std::optional<Option> EmailAuthId;
  std::optional<Option> EmailPasswordId;
  /// The label is the address of the captcha.
  std::optional<Option> Captcha;

  static void Members(auto& r, auto&& member) {
    member("facebook", r.FaceboookId);
    member("email_authcode", r.EmailAuthId);
    member("email_password", r.EmailPasswordId);
    member("captcha", r.Captcha);
  }
};

/// The detail of a security challenge.
struct SecurityChallengeDetails {
  SecurityChallengeInfo Options;

  static void Members(auto& r, auto&& member) { member("security_challenge_options", r.Options); }
};

/// The detail of an error when a login belongs to another account.
struct AttachConflictDetails {
  std::optional<Common::Pid> RemotePlayerId;

  static void Members(auto& r, auto&& member) {
    member("game_account_id", r.RemotePlayerId, AsText);
  }
};

struct WebAuthDetails {
  std::string Url;
  std::string SessionId;
  std::string AuthCode;

  static void Members(auto& r, auto&& member) {
    member("url", r.Url, Masked);
    member("session_id", r.SessionId, Masked);
    member("auth_code", r.AuthCode, Masked);
  }
};

struct LinkingCodeDetails {
  std::string Code;
  std::string SessionId;

  static void Members(auto& r, auto&& member) {
    member("linking_code", r.Code, Masked);
    member("session_id", r.SessionId, Masked);
  }
};

/// An account of the older account system.
struct Draft5Account {
  std::string Token;
  std::string UserId;
  std::int64_t Id = 0;
  std::string Password;

  static void Members(auto& r, auto&& member) {
    member("token", r.Token, Masked);
    member("userId", r.UserId);
    member("qid", r.Id);
    member("password", r.Password, Masked);
  }
};

struct InitEmailAuthResult {
  bool RequireVerification = false;
  Identity::VerificationMethod VerificationMethod{};

  static void Members(auto& r, auto&& member) {
    member("verification_required", r.RequireVerification);
    member("method", r.VerificationMethod);
  }
};

struct NoData {
  static void Members(auto&, auto&&) {}
};

struct VerifyEmailAuthResult {
  std::string Token;

  static void Members(auto& r, auto&& member) { member("email_token", r.Token, Masked); }
};

}  // namespace Qorvel::Qdk::Services::Identity
