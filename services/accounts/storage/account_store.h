#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "services/accounts/storage/account_details.h"
#include "services/accounts/storage/stored_records.h"

namespace Qorvel::Authentication {

/// The accounts that this device has signed in to. For the main thread.
class AccountStore {
 public:
  AccountStore(std::shared_ptr<SecretPreferences> preferences, const std::string& app_id)
      : _accounts(std::move(preferences), "qorvel_accounts_v2_" + app_id) {}

  std::vector<AccountDetails> GetAccounts() const { return _accounts.Read(); }
  /// The account with the newest token.
  std::optional<AccountDetails> GetLastUsedAccount() const;

  /// This device had accounts, but they can't be read any more.
  bool HasLostAccounts() const { return _accounts.AreLost(); }

  void Save(const AccountDetails& account);
  void Delete(const AccountDetails& account);
  void DeleteAll() { _accounts.Clear(); }

 private:
  StoredRecords<AccountDetails> _accounts;
};

}  // namespace Qorvel::Authentication
