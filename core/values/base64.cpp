/*
 * Converts bytes to Base64 and back with OpenSSL's block functions. Reading first brings both
 * alphabets and any padding into one form, because the decoder wants whole groups of four.
 */
#include "core/values/base64.h"

#include <algorithm>
#include <openssl/evp.h>

namespace Qorvel::Core::Util {

namespace {

constexpr std::string_view Alphabet =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

unsigned char* Bytes(std::string& text) {
  return reinterpret_cast<unsigned char*>(text.data());
}
const unsigned char* Bytes(std::string_view text) {
  return reinterpret_cast<const unsigned char*>(text.data());
}

}  // namespace

std::string ToBase64(std::string_view bytes) {
  // Every three bytes, or part of them, take four letters.
  std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');  // and a zero at the end
  EVP_EncodeBlock(Bytes(text), Bytes(bytes), static_cast<int>(bytes.size()));
  text.pop_back();
  return text;
}

std::optional<std::string> FromBase64(std::string text) {
  std::ranges::replace(text, '-', '+');
  std::ranges::replace(text, '_', '/');
  // For an empty text, or one of "=" alone, npos + 1 is 0 and nothing remains.
  text.resize(text.find_last_not_of('=') + 1);
  // Counted before padding returns: "YQ" holds 2 * 3 / 4 = 1 byte.
  const std::size_t size = text.size() * 3 / 4;
  // One letter left over has six bits, too few for a byte.
  if (text.size() % 4 == 1 || text.find_first_not_of(Alphabet) != std::string::npos) return {};
  text.resize((text.size() + 3) / 4 * 4, '=');
  std::string bytes(text.size() / 4 * 3, '\0');
  EVP_DecodeBlock(Bytes(bytes), Bytes(std::string_view(text)), static_cast<int>(text.size()));
  // The decoder counts padding as zero bytes; this cuts them off.
  bytes.resize(size);
  return bytes;
}

}  // namespace Qorvel::Core::Util
