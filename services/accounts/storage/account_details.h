#pragma once

#include <string>

#include "core/json/json_value.h"
#include "services/accounts/identity/account.h"
#include "services/service_session.h"

namespace Qorvel::Authentication {

/// An account that is stored on this device.
struct AccountDetails : Qdk::Services::Identity::Account {
  /// The credentials of this device. Their identifier is the key of the stored account.
  Qdk::Services::Identity::InstallCredentials InstallCredentials;
  /// Free data that is stored with the account.
  Core::JsonUtil::JsonObject Metadata;

  static void Members(auto& r, auto&& member) {
    member("install_credentials", r.InstallCredentials);
    Account::Members(r, member);
    member("metadata", r.Metadata);
  }

  /// The metadata doesn't count.
  bool operator==(const AccountDetails& other) const {
    return InstallCredentials == other.InstallCredentials && Account::operator==(other);
  }

  /// A copy with what the service has answered.
  AccountDetails With(const Qdk::Services::Identity::AccountUpdated& update) const;
  /// The same, with the new install credentials if there are any.
  AccountDetails With(const Qdk::Services::Identity::AccountCreated& account) const;

  /// True for guests: only this device can sign in to such an account.
  bool IsAnonymous() const { return GameAccount.Logins.empty() && !UserAccount; }
  bool IsSameAs(const AccountDetails& other) const {
    return InstallCredentials.Identifier == other.InstallCredentials.Identifier;
  }

  /// The session for the online services.
  Qdk::Services::Common::SharedSession ToUserSession() const;
  /// For logs. Secrets are masked.
  std::string ToString() const { return ToMaskedJson(*this); }
};

}  // namespace Qorvel::Authentication
