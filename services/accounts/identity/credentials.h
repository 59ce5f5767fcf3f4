#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/json/record_json.h"
#include "services/accounts/identity/authentication_method.h"

/// With what players and devices show who they are.
namespace Qorvel::Qdk::Services::Identity {

/// Of a social network, an e-mail address and its code, or the like.
struct LoginCredentials {
  AuthenticationMethod Type{};
  std::optional<std::string> Identifier;
  std::optional<std::string> Secret;

  static void Members(auto& r, auto&& member) {
    member("type", r.Type, AsMethod);
    member("id", r.Identifier);
    member("secret", r.Secret, Masked);
  }
  bool operator==(const LoginCredentials&) const = default;
  std::string ToString() const { return ToMaskedJson(*this); }
};

enum class SecurityLoginType {
  QorvelEmailAuth,
  QorvelEmailPassword,
  Facebook,
  Captcha,
  QorvelEmailToken
};
constexpr auto EnumTexts(SecurityLoginType) {
  return std::array{"EMAIL_AUTHCODE", "EMAIL_PASSWORD", "FB", "CAPTCHA", "EMAIL_TOKEN"};
}

/// The answer to a security challenge.
struct SecurityLoginCredentials {
  SecurityLoginType Type{};
  std::optional<std::string> Identifier;
  std::optional<std::string> Secret;

  static void Members(auto& r, auto&& member) {
    member("type", r.Type);
    member("id", r.Identifier);
    member("secret", r.Secret, Masked);
  }
  std::string ToString() const { return ToMaskedJson(*this); }
};

/// With these an installation of the game gets its account again. Who loses them has lost a guest's
/// account.
struct InstallCredentials {
  std::int64_t Identifier = 0;
  std::string Secret;

  static void Members(auto& r, auto&& member) {
    member("id", r.Identifier, AsText);
    member("secret", r.Secret, Masked);
  }
  std::string ToString() const { return ToMaskedJson(*this); }
};

}  // namespace Qorvel::Qdk::Services::Identity
