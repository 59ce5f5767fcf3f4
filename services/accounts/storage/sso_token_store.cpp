#include "services/accounts/storage/sso_token_store.h"

#include <algorithm>

namespace Qorvel::Authentication {

std::optional<SsoTokenInfo> SsoTokenStore::Get() const {
  const auto tokens = _tokens.Read();
  const auto first = std::ranges::min_element(
      tokens, {}, [](const SsoTokenInfo& token) { return token.SsoToken.IssuedAt; });
  if (first == tokens.end()) return {};
  return *first;
}

void SsoTokenStore::Save(const SsoTokenInfo& token) {
  _tokens.PutOnly(token);
}

void SsoTokenStore::Delete() {
  _tokens.Clear();
}

}  // namespace Qorvel::Authentication
