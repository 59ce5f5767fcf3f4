#pragma once

#include <string>

#include "backend/world/database.h"
#include "engine/server/certificate.h"

namespace Glintara::Servers {

/// What the servers sign and prove with. Made when it is needed first, and kept from then on, so
/// that running games go on trusting it.
class Keys {
 public:
  explicit Keys(Database& database) : _database(database) {}

  Engine::Certificate Certificate();

  /// For receipts: the local store of a game signs them, and the services check that. As PEM.
  std::string StoreKey();
  /// The part of it that games check with.
  std::string PublicStoreKey();

  /// For numbers that only these servers can know.
  std::string Secret();

 private:
  template <class Make>
  std::string Get(const char* name, Make make);

  Database& _database;
};

}  // namespace Glintara::Servers
