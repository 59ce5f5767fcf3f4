#include "backend/world/keys.h"

#include <utility>

#include "backend/world/tokens.h"
#include "core/values/signatures.h"

namespace Glintara::Servers {

namespace {

constexpr std::chrono::days CertificateLife{3650};
constexpr std::chrono::days ReplacedBeforeEnd{365};

}  // namespace

template <class Make>
std::string Keys::Get(const char* name, Make make) {
  std::string pem;
  // Within a booking, because another program that starts at this moment has to find the same key.
  _database.Book([&] {
    if (auto kept = _database.Get<std::string>("SELECT pem FROM key WHERE name = ?", name)) {
      pem = *std::move(kept);
    } else {
      pem = make();
      _database.Run("INSERT INTO key VALUES (?, ?)", name, pem);
    }
  });
  return pem;
}

Engine::Certificate Keys::Certificate(Engine::UtcTime now) {
  Engine::Certificate kept;
  _database.Book([&] {
    const auto make = [] { return std::string(); };
    kept = {Get("certificate", make), Get("certificate-key", make)};
    if (kept.IsValidAt(now + ReplacedBeforeEnd)) return;
    kept = Engine::Certificate::SelfSigned("DNS:localhost,IP:127.0.0.1", now + CertificateLife);
    _database.Run("REPLACE INTO key VALUES ('certificate', ?), ('certificate-key', ?)",
                  kept.certificate, kept.key);
  });
  return kept;
}

std::string Keys::StoreKey() {
  return Get("store", Qorvel::Core::Util::Signatures::NewPrivateKey);
}

std::string Keys::PublicStoreKey() {
  return Qorvel::Core::Util::Signatures::PublicKeyOf(StoreKey());
}

std::string Keys::Secret() {
  return Get("secret", NewSecret);
}

}  // namespace Glintara::Servers
