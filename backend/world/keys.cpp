#include "backend/world/keys.h"

#include <utility>

#include "backend/world/tokens.h"
#include "core/values/signatures.h"

namespace Glintara::Servers {

namespace Signatures = Qorvel::Core::Util::Signatures;

namespace {

constexpr std::chrono::days CertificateLife{3650};
constexpr std::chrono::days ReplacedBeforeEnd{365};

}  // namespace

std::string Keys::Read(const char* name) {
  return _database.Get<std::string>("SELECT pem FROM key WHERE name = ?", name).value_or("");
}

template <class Make, class Check>
std::string Keys::Get(const char* name, Make make, Check is_usable) {
  std::string pem;
  // Within a booking, because another program that starts at this moment has to find the same key.
  _database.Book([&] {
    pem = Read(name);
    if (is_usable(pem)) return;
    pem = make();
    _database.Run("REPLACE INTO key VALUES (?, ?)", name, pem);
  });
  return pem;
}

Engine::Certificate Keys::Certificate(Engine::UtcTime now) {
  Engine::Certificate kept;
  _database.Book([&] {
    kept = {Read("certificate"), Read("certificate-key")};
    if (Signatures::IsPrivateKey(kept.key) && kept.IsValidAt(now + ReplacedBeforeEnd)) return;
    kept = Engine::Certificate::SelfSigned("DNS:localhost,IP:127.0.0.1", now + CertificateLife);
    _database.Run("REPLACE INTO key VALUES ('certificate', ?), ('certificate-key', ?)",
                  kept.certificate, kept.key);
  });
  return kept;
}

std::string Keys::StoreKey() {
  return Get("store", Signatures::NewPrivateKey, Signatures::IsPrivateKey);
}

const std::string& Keys::PublicStoreKey() {
  // Nobody has to wait while the private key is checked again for each receipt.
  if (_public_store_key.empty()) _public_store_key = Signatures::PublicKeyOf(StoreKey());
  return _public_store_key;
}

std::string Keys::Secret() {
  return Get("secret", NewSecret, [](const std::string& secret) { return !secret.empty(); });
}

}  // namespace Glintara::Servers
