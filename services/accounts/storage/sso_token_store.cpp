/*
 * Puts single-token sign-in on top of stores that keep one token for each person. SsoTokenStore
 * picks or replaces the one token, while the stores below it write to encrypted preferences or to
 * a shared library, whose texts are parsed and filtered on each read.
 */
#include "services/accounts/storage/sso_token_store.h"

#include <algorithm>

#include "core/json/parse_exception.h"

namespace Qorvel::Authentication {

using Qdk::Services::Common::Qid;

void SsoTokenStorePreferences::Save(const SsoTokenInfo& token) {
  _tokens.Put(token, [&](const auto& stored) { return stored.IsSamePerson(token); });
}

void SsoTokenStorePreferences::Delete(Qid person) {
  _tokens.Remove([&](const auto& stored) { return stored.UserAccount.Id == person; });
}

std::vector<SsoTokenInfo> SsoTokenStoreAndroid::Get() const {
  std::vector<SsoTokenInfo> tokens;
  for (const std::string& text : _library->Get()) {
    try {
      const auto token = FromJson<SsoTokenInfo>(text);
      // Entries without a token are left out, so that callers do not choose one that can't sign
      // in.
      if (token && token->IsComplete()) tokens.push_back(*token);
    } catch (const Core::JsonUtil::ParseException&) {  // written by another game, in another format
    }
  }
  return tokens;
}

std::optional<SsoTokenInfo> SsoTokenStore::Get() const {
  const auto tokens = _tokens->Get();
  const auto first = std::ranges::min_element(
      tokens, {}, [](const SsoTokenInfo& token) { return token.SsoToken.IssuedAt; });
  // An empty list makes min_element return its end, which must not be dereferenced.
  if (first == tokens.end()) return {};
  return *first;
}

// Saves the new token before it deletes the others, so that there is always one.
void SsoTokenStore::Save(const SsoTokenInfo& token) {
  _tokens->Save(token);
  for (const auto& other : _tokens->Get()) {
    // The loop runs over a copy of the list, so deleting from the store does not disturb it.
    if (!other.IsSamePerson(token)) _tokens->Delete(other.UserAccount.Id);
  }
}

}  // namespace Qorvel::Authentication
