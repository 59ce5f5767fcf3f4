#include "core/values/crypto_util.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <stdexcept>

namespace Qorvel::Core::Util::CryptoUtil {

namespace {

const unsigned char* Bytes(std::string_view data) {
  return reinterpret_cast<const unsigned char*>(data.data());
}

}  // namespace

std::array<std::uint8_t, 32> ComputeHMACSHA256Hash(std::string_view key, std::string_view data) {
  std::array<std::uint8_t, 32> hash;
  // An absent key would stand for the one before.
  if (!HMAC(EVP_sha256(), key.empty() ? "" : key.data(), static_cast<int>(key.size()), Bytes(data),
            data.size(), hash.data(), nullptr)) {
    throw std::runtime_error("HMAC-SHA256 failed");
  }
  return hash;
}

std::array<std::uint8_t, 20> ComputeSHA1Hash(std::string_view data) {
  std::array<std::uint8_t, 20> hash;
  if (!EVP_Digest(data.data(), data.size(), hash.data(), nullptr, EVP_sha1(), nullptr)) {
    throw std::runtime_error("SHA-1 failed");
  }
  return hash;
}

}  // namespace Qorvel::Core::Util::CryptoUtil
