#pragma once

#include <string>

#include "backend/world/database.h"
#include "engine/server/certificate.h"

namespace Glintara::Servers {

/// The keys with which the servers sign. Each is made when it is first needed, and kept from then
/// on, so that running games go on trusting it. A new one replaces one that is damaged.
class Keys {
 public:
  explicit Keys(Database& database) : _database(database) {}

  /// It is replaced in good time before it ends. Games read the new one with their next request.
  Engine::Certificate Certificate(Engine::UtcTime now);

  /// The private key for receipts, as PEM: the local store of a game signs with it.
  std::string StoreKey();
  /// The public key with which receipts are checked.
  const std::string& PublicStoreKey();

  /// A secret from which the servers derive numbers that nobody else can know.
  std::string Secret();

 private:
  std::string Read(const char* name);
  template <class Make, class Check>
  std::string Get(const char* name, Make make, Check is_usable);

  Database& _database;
  std::string _public_store_key;
};

}  // namespace Glintara::Servers
