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

/// Says who shows a token. The store holds only their hashes.
class Tokens {
 public:
  explicit Tokens(Database& database) : _database(database) {}

  struct Given {
    std::string Token;
    std::int64_t IssuedAt;
    std::int64_t ExpiresAt;
  };
  /// Older ones stay good. `IssuedAt` is later than that of any token before: the client goes by it
  /// when it looks for its newest account.
  Given GiveIdentity(int player, std::int64_t now);
  /// Web and game tokens last until the next one of their kind.
  std::string Give(TokenKind kind, int player, std::int64_t now);

  /// None for a token that is unknown, of another kind, or too old.
  std::optional<int> OwnerOf(TokenKind kind, std::string_view token, std::int64_t now);

 private:
  Database& _database;
};

}  // namespace Glintara::Servers
