#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/json/record_json.h"
#include "services/accounts/identity/authentication_method.h"

/// The credentials of players and devices.
namespace Qorvel::Qdk::Services::Identity {

/// The credentials of a social network, an e-mail address and so on.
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
  bool operator==(const SecurityLoginCredentials&) const = default;
  std::string ToString() const { return ToMaskedJson(*this); }
};

/// The credentials of this installation. They are the only way back into a guest account.
struct InstallCredentials {
  std::int64_t Identifier = 0;
  std::string Secret;

  static void Members(auto& r, auto&& member) {
    member("id", r.Identifier, AsText);
    member("secret", r.Secret, Masked);
  }
  bool operator==(const InstallCredentials&) const = default;
  std::string ToString() const { return ToMaskedJson(*this); }
};

}  // namespace Qorvel::Qdk::Services::Identity
