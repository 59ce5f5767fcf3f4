#pragma once

#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/device/shared_tokens.h"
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
  bool operator==(const SsoTokenInfo&) const = default;
  bool IsComplete() const { return !SsoToken.Token.empty(); }
  bool IsSamePerson(const SsoTokenInfo& other) const {
    return UserAccount.Id == other.UserAccount.Id;
  }
  std::string ToString() const { return ToMaskedJson(*this); }
};

/// Keeps a token for each person. This base class keeps none. For the main thread.
class SsoTokenStoreBase {
 public:
  virtual ~SsoTokenStoreBase() = default;

  virtual std::vector<SsoTokenInfo> Get() const { return {}; }
  /// Replaces the one of the same person.
  virtual void Save(const SsoTokenInfo& /*token*/) {}
  virtual void Delete(Qdk::Services::Common::Qid /*person*/) {}
  virtual void DeleteAll() {}
};

/// For this game alone.
class SsoTokenStorePreferences final : public SsoTokenStoreBase {
 public:
  SsoTokenStorePreferences(std::shared_ptr<SecretPreferences> preferences,
                           const std::string& app_id)
      : _tokens(std::move(preferences), "qorvel_sso_tokens_v2_" + app_id) {}

  std::vector<SsoTokenInfo> Get() const override { return _tokens.Read(); }
  void Save(const SsoTokenInfo& token) override;
  void Delete(Qdk::Services::Common::Qid person) override;
  void DeleteAll() override { _tokens.Clear(); }

 private:
  StoredRecords<SsoTokenInfo> _tokens;
};

/// For all games of the maker on this phone.
class SsoTokenStoreAndroid final : public SsoTokenStoreBase {
 public:
  explicit SsoTokenStoreAndroid(std::shared_ptr<Engine::SharedTokens> library)
      : _library(std::move(library)) {}

  std::vector<SsoTokenInfo> Get() const override;
  void Save(const SsoTokenInfo& token) override { _library->Save(ToJson(token)); }
  void Delete(Qdk::Services::Common::Qid person) override { _library->Delete(person.Value()); }
  void DeleteAll() override { _library->DeleteAll(); }

 private:
  const std::shared_ptr<Engine::SharedTokens> _library;
};

/// Keeps a single token, which is all that the sign-in needs. For the main thread.
class SsoTokenStore {
 public:
  explicit SsoTokenStore(std::shared_ptr<SsoTokenStoreBase> tokens) : _tokens(std::move(tokens)) {}

  /// The oldest one.
  std::optional<SsoTokenInfo> Get() const;
  /// Replaces all others.
  void Save(const SsoTokenInfo& token);
  void Delete() { _tokens->DeleteAll(); }

 private:
  const std::shared_ptr<SsoTokenStoreBase> _tokens;
};

}  // namespace Qorvel::Authentication
