/*
 * Computes SHA-256, SHA-1 and HMAC-SHA256 with OpenSSL in one call each, and writes bytes as
 * hexadecimal text. A failure in OpenSSL becomes an exception, so a returned array is always
 * filled.
 */
#include "core/values/crypto_util.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <stdexcept>

namespace Qorvel::Core::Util::CryptoUtil {

namespace {

const unsigned char* Bytes(std::string_view data) {
  return reinterpret_cast<const unsigned char*>(data.data());
}

// Size has to match the kind of hash, because OpenSSL writes the full length without knowing the
// array: 32 bytes for SHA-256, 20 for SHA-1.
template <std::size_t Size>
std::array<std::uint8_t, Size> Digest(const EVP_MD* kind, std::string_view data) {
  std::array<std::uint8_t, Size> hash;
  if (!EVP_Digest(data.data(), data.size(), hash.data(), nullptr, kind, nullptr)) {
    throw std::runtime_error("The hash can't be computed");
  }
  return hash;
}

}  // namespace

// Sizes are passed along, so key and data may contain zero bytes.
std::array<std::uint8_t, 32> ComputeHMACSHA256Hash(std::string_view key, std::string_view data) {
  std::array<std::uint8_t, 32> hash;
  // A null key would mean "use the previous key again".
  if (!HMAC(EVP_sha256(), key.empty() ? "" : key.data(), static_cast<int>(key.size()), Bytes(data),
            data.size(), hash.data(), nullptr)) {
    throw std::runtime_error("HMAC-SHA256 failed");
  }
  return hash;
}

std::array<std::uint8_t, 32> ComputeSHA256Hash(std::string_view data) {
  return Digest<32>(EVP_sha256(), data);
}

std::array<std::uint8_t, 20> ComputeSHA1Hash(std::string_view data) {
  return Digest<20>(EVP_sha1(), data);
}

std::string ToHexadecimal(std::span<const std::uint8_t> bytes) {
  constexpr std::string_view Digits = "0123456789abcdef";
  std::string text;
  for (const unsigned byte : bytes) {
    // The high half comes first: 0xAF is 175, which gives 10 and 15, "af".
    text += Digits[byte / 16];
    text += Digits[byte % 16];
  }
  return text;
}

}  // namespace Qorvel::Core::Util::CryptoUtil
