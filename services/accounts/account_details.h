#pragma once

#include <string>

#include "core/json/json_value.h"
#include "services/accounts/identity/account.h"
#include "services/service_session.h"

namespace Qorvel::Authentication {

/// An account that this device can sign in to.
struct AccountDetails : Qdk::Services::Identity::Account {
  /// Of this device; their identifier tells the stored accounts apart.
  Qdk::Services::Identity::InstallCredentials InstallCredentials;
  /// Whatever else is kept with the account.
  Core::JsonUtil::JsonObject Metadata;

  static void Members(auto& r, auto&& member) {
    member("install_credentials", r.InstallCredentials);
    Account::Members(r, member);
    member("metadata", r.Metadata);
  }

  /// This account as the service knows it now.
  AccountDetails With(const Qdk::Services::Identity::AccountUpdated& update) const;
  /// The same, with what a new installation gets.
  AccountDetails With(const Qdk::Services::Identity::AccountCreated& account) const;

  /// A guest's, which is lost with the device.
  bool IsAnonymous() const { return GameAccount.Logins.empty() && !UserAccount; }
  bool IsSameAs(const AccountDetails& other) const {
    return InstallCredentials.Identifier == other.InstallCredentials.Identifier;
  }

  /// In whose name the services are asked.
  Qdk::Services::Common::SharedSession ToUserSession() const;
  /// Without secrets.
  std::string ToString() const { return ToMaskedJson(*this); }
};

}  // namespace Qorvel::Authentication
