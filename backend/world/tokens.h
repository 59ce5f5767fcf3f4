#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "backend/world/database.h"

namespace Glintara::Servers {

/// With an identity token a player speaks to the maker's services, with a web token to the game's
/// web API, with a game token to the game server.
enum class TokenKind { Identity, Web, Game };

/// 32 random bytes in URL-safe Base64.
std::string NewSecret();

/// Gives tokens to players, and knows whose a token is. The store holds only their hashes.
class Tokens {
 public:
  explicit Tokens(Database& database) : _database(database) {}

  struct Given {
    std::string Token;
    std::int64_t IssuedAt;
    std::int64_t ExpiresAt;
  };
  /// Older identity tokens stay valid. `IssuedAt` is later than that of any token before: the
  /// client uses it to find its newest account.
  Given GiveIdentity(int player, std::int64_t now);
  /// A new web or game token replaces the player's last one of the same kind.
  std::string Give(TokenKind kind, int player, std::int64_t now);

  /// None for a token that is unknown, of another kind, or too old.
  std::optional<int> OwnerOf(TokenKind kind, std::string_view token, std::int64_t now);

 private:
  Database& _database;
};

}  // namespace Glintara::Servers
