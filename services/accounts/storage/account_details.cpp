/*
 * Merges answers of the identity service into a copy of a stored account, and makes the session
 * for the other services from an account.
 */
#include "services/accounts/storage/account_details.h"

namespace Qorvel::Authentication {

using Qdk::Services::Common::Qid;
using Qdk::Services::Common::ServiceSession;
using Qdk::Services::Common::Snuid;
using Qdk::Services::Identity::AccountCreated;
using Qdk::Services::Identity::AccountUpdated;

AccountDetails AccountDetails::With(const AccountUpdated& update) const {
  AccountDetails account = *this;
  // Assigns only the `Account` part. The install credentials and the metadata keep their values.
  static_cast<Account&>(account) = update;
  return account;
}

AccountDetails AccountDetails::With(const AccountCreated& created) const {
  // The cast picks the other overload. Without it, this one would call itself without end.
  AccountDetails account = With(static_cast<const AccountUpdated&>(created));
  // An answer without credentials leaves those of the device as they are.
  if (created.InstallCredentials) account.InstallCredentials = *created.InstallCredentials;
  return account;
}

Qdk::Services::Common::SharedSession AccountDetails::ToUserSession() const {
  return std::make_shared<ServiceSession>(
      ServiceSession{.Qid = Qid(GameAccount.PlayerId.Value()),
                     .PlayerId = GameAccount.PlayerId,
                     .Snuid = Snuid(GameAccount.PlayerId.ToString()),
                     .Token = QisToken.Token,
                     .Expires = QisToken.ExpiresAt,
                     .DeviceIdentifier = InstallCredentials.Identifier,
                     .IsGuest = IsAnonymous()});
}

}  // namespace Qorvel::Authentication
