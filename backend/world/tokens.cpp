/*
 * Makes random tokens and finds the player behind one. The caller gets the token itself; the table
 * keeps its SHA-256 hash, and a lookup hashes what it is given. Identity tokens end after 30 days
 * and may exist side by side, while a web or game token has no end and goes when its successor is
 * given.
 */
#include "backend/world/tokens.h"

#include <algorithm>
#include <array>
#include <openssl/rand.h>
#include <stdexcept>

#include "core/text/enum_name.h"
#include "core/values/base64.h"
#include "core/values/crypto_util.h"

namespace Glintara::Servers {

using Qorvel::Core::EnumName;
using Qorvel::Core::Util::ToBase64;
using Qorvel::Core::Util::CryptoUtil::ComputeSHA256Hash;

namespace {

constexpr std::int64_t IdentityLife = 30 * 24 * 60 * 60;

}  // namespace

std::string NewSecret() {
  std::array<unsigned char, 32> bytes;
  if (RAND_bytes(bytes.data(), bytes.size()) != 1) throw std::runtime_error("No random bytes.");
  std::string secret = ToBase64({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
  // 32 bytes make 44 characters with exactly one "=" at the end, so 43 remain.
  secret.pop_back();  // "="
  std::ranges::replace(secret, '+', '-');
  std::ranges::replace(secret, '/', '_');
  return secret;
}

Tokens::Given Tokens::GiveIdentity(int player, std::int64_t now) {
  Given given{.Token = NewSecret()};
  _database.Book([&] {
    const auto last = _database.Get<std::int64_t>("SELECT max(issued_at) FROM token");
    // With the last token at 1000 and a clock set back to 990, this gives 1001.
    given.IssuedAt = std::max(now, last.value_or(0) + 1);
    given.ExpiresAt = given.IssuedAt + IdentityLife;
    // Tokens without an end have NULL in `expires_at`, which matches no comparison, so they stay.
    _database.Run("DELETE FROM token WHERE issued_at <= ? AND expires_at <= ?", now - IdentityLife,
                  now);
    _database.Run("INSERT INTO token VALUES (?, ?, ?, ?, ?)", ComputeSHA256Hash(given.Token),
                  EnumName(TokenKind::Identity), player, given.IssuedAt, given.ExpiresAt);
  });
  return given;
}

std::string Tokens::Give(TokenKind kind, int player, std::int64_t now) {
  std::string token = NewSecret();
  _database.Book([&] {
    _database.Run("DELETE FROM token WHERE kind = ? AND user_uid = ?", EnumName(kind), player);
    _database.Run("INSERT INTO token VALUES (?, ?, ?, ?, NULL)", ComputeSHA256Hash(token),
                  EnumName(kind), player, now);
  });
  return token;
}

std::optional<int> Tokens::OwnerOf(TokenKind kind, std::string_view token, std::int64_t now) {
  // For a token without an end the comparison is NULL, and `ifnull` makes it valid.
  return _database.Get<int>(
      "SELECT user_uid FROM token WHERE hash = ? AND kind = ? AND ifnull(expires_at > ?, 1)",
      ComputeSHA256Hash(token), EnumName(kind), now);
}

}  // namespace Glintara::Servers
