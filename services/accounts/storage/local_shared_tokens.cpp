/*
 * Keeps sign-in tokens as encrypted records in one folder that several processes can share. Get,
 * Save, Delete and DeleteAll all go through Open, which locks the folder, builds the store and the
 * record list afresh, and lends the list to a callback. Nothing is cached in between, so a call
 * reads what is in the folder at that time.
 */
#include "services/accounts/storage/local_shared_tokens.h"

#include <fcntl.h>

#include "engine/runtime/console.h"
#include "engine/storage/key_value_store.h"
#include "engine/storage/open_file.h"
#include "services/accounts/storage/sso_token_store.h"
#include "services/accounts/storage/stored_records.h"

namespace Qorvel::Authentication {

namespace fs = std::filesystem;
using Qdk::Services::Common::Qid;

void LocalSharedTokens::Open(auto use) const {
  std::error_code error;
  fs::create_directories(_folder, error);
  // Declared before the store and the records, so that it is destroyed after them and the folder
  // stays locked until they are gone.
  auto lock = Engine::OpenFile::ToWrite(_folder / "lock", O_CREAT);
  // Without the lock `use` is not called: Get then returns an empty list, and a change is dropped.
  if (!lock || !lock.Lock()) {
    Engine::Console::Error("[LocalSharedTokens] Can't open " + _folder.string());
    return;
  }
  Engine::KeyValueStore store(_folder / "tokens");
  StoredRecords<SsoTokenInfo> tokens(
      std::make_shared<SecretPreferences>(std::make_shared<Core::Util::Preferences>(store),
                                          _folder / "tokens.key"),
      "qorvel_sso_tokens_v2");
  use(tokens);
}

std::vector<std::string> LocalSharedTokens::Get() {
  std::vector<std::string> texts;
  Open([&](const auto& tokens) {
    for (const SsoTokenInfo& token : tokens.Read()) texts.push_back(ToJson(token));
  });
  return texts;
}

void LocalSharedTokens::Save(const std::string& token) {
  const auto record = FromJson<SsoTokenInfo>(token);
  if (!record) return;
  Open([&](auto& tokens) {
    tokens.Put(*record, [&](const auto& stored) { return stored.IsSamePerson(*record); });
  });
}

void LocalSharedTokens::Delete(std::int64_t person) {
  Open([&](auto& tokens) {
    tokens.Remove([&](const auto& stored) { return stored.UserAccount.Id == Qid(person); });
  });
}

void LocalSharedTokens::DeleteAll() {
  Open([](auto& tokens) { tokens.Clear(); });
}

}  // namespace Qorvel::Authentication
