/*
 * Finds, saves and removes stored accounts, which count as the same when their installation
 * identifiers match.
 */
#include "services/accounts/storage/account_store.h"

#include <algorithm>

namespace Qorvel::Authentication {

std::optional<AccountDetails> AccountStore::GetLastUsedAccount() const {
  const auto accounts = GetAccounts();
  // Among equal times the first account wins: of 60, 70 and 70 it is the second. Without accounts
  // this is `end()`.
  const auto last = std::ranges::max_element(
      accounts, {}, [](const AccountDetails& account) { return account.QisToken.IssuedAt; });
  if (last == accounts.end()) return {};
  return *last;
}

void AccountStore::Save(const AccountDetails& account) {
  _accounts.Put(account, [&](const auto& stored) { return stored.IsSameAs(account); });
}

void AccountStore::Delete(const AccountDetails& account) {
  _accounts.Remove([&](const auto& stored) { return stored.IsSameAs(account); });
}

}  // namespace Qorvel::Authentication
