#pragma once

#include <memory>
#include <optional>
#include <string>

#include "services/accounts/identity/account.h"
#include "services/accounts/storage/stored_records.h"

namespace Qorvel::Authentication {

/// Signs the same person in to the maker's other games.
struct SsoTokenInfo {
  Qdk::Services::Identity::UserAccount UserAccount;
  Qdk::Services::Identity::SsoToken SsoToken;

  static void Members(auto& r, auto&& member) {
    member("user_account", r.UserAccount);
    member("sso_token", r.SsoToken);
  }
  bool IsComplete() const { return !SsoToken.Token.empty(); }
  std::string ToString() const { return ToMaskedJson(*this); }
};

/// Stores the token that the maker's games on this device share. For the main thread.
class SsoTokenStore {
 public:
  SsoTokenStore(std::shared_ptr<SecretPreferences> preferences, const std::string& app_id)
      : _tokens(std::move(preferences), "qorvel_sso_tokens_v2_" + app_id) {}

  /// The oldest one.
  std::optional<SsoTokenInfo> Get() const;
  /// Replaces all others.
  void Save(const SsoTokenInfo& token);
  void Delete();

 private:
  StoredRecords<SsoTokenInfo> _tokens;
};

}  // namespace Qorvel::Authentication
