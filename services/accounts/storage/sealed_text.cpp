/*
 * Encrypts a text so that it can be read again only with the same key and name. Seal and Open each
 * build a Cipher for a single message, pass the whole text through Update once and then call
 * Finish. The order around Finish matters: Seal reads the tag after it, Open sets the tag before
 * it.
 */
#include "services/accounts/storage/sealed_text.h"

#include <memory>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <stdexcept>

#include "core/values/base64.h"

namespace Qorvel::Authentication::SealedText {

using Core::Util::FromBase64;
using Core::Util::ToBase64;

// AES-256-GCM. Behind the mark, in Base64: the nonce, the encrypted text and its tag.

namespace {

constexpr std::string_view Mark = "sealed:";
constexpr std::size_t NonceSize = 12;
constexpr std::size_t TagSize = 16;

unsigned char* Bytes(std::string& text, std::size_t offset = 0) {
  return reinterpret_cast<unsigned char*>(text.data() + offset);
}
const unsigned char* Bytes(std::string_view text) {
  return reinterpret_cast<const unsigned char*>(text.data());
}

std::string RandomBytes(std::size_t size) {
  std::string bytes(size, '\0');
  if (RAND_bytes(Bytes(bytes), static_cast<int>(size)) != 1) {
    throw std::runtime_error("No random bytes");
  }
  return bytes;
}

/// Ready to encrypt or decrypt what belongs to `name`.
class Cipher {
 public:
  Cipher(bool encrypts, std::string_view key, std::string_view nonce, std::string_view name) {
    int length = 0;
    // The call gets bare pointers without lengths, so the key must have KeySize bytes and the
    // nonce NonceSize bytes, which is the default nonce length of GCM.
    EVP_CipherInit_ex(_context.get(), EVP_aes_256_gcm(), nullptr, Bytes(key), Bytes(nonce),
                      encrypts);
    // With no output buffer the name is only authenticated. It is not part of the sealed text, but
    // another name makes Finish fail.
    EVP_CipherUpdate(_context.get(), nullptr, &length, Bytes(name), static_cast<int>(name.size()));
  }

  std::string Update(std::string_view text) {
    std::string result(text.size(), '\0');
    int length = 0;
    // GCM adds no padding, so the result is exactly as long as the text.
    EVP_CipherUpdate(_context.get(), Bytes(result), &length, Bytes(text),
                     static_cast<int>(text.size()));
    return result;
  }
  /// When decrypting: whether text and name are those that were encrypted.
  bool Finish() {
    unsigned char nothing[TagSize];
    int length = 0;
    return EVP_CipherFinal_ex(_context.get(), nothing, &length) == 1;
  }

  std::string Tag() {
    std::string tag(TagSize, '\0');
    EVP_CIPHER_CTX_ctrl(_context.get(), EVP_CTRL_GCM_GET_TAG, TagSize, tag.data());
    return tag;
  }
  void SetTag(std::string tag) {
    EVP_CIPHER_CTX_ctrl(_context.get(), EVP_CTRL_GCM_SET_TAG, TagSize, tag.data());
  }

 private:
  const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> _context{
      EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free};
};

}  // namespace

std::string NewKey() {
  return RandomBytes(KeySize);
}

std::string Seal(std::string_view text, std::string_view name, std::string_view key) {
  // GCM must not use a nonce twice with the same key, so each call draws a new one.
  const std::string nonce = RandomBytes(NonceSize);
  Cipher cipher(true, key, nonce, name);
  const std::string encrypted = cipher.Update(text);
  cipher.Finish();
  return std::string(Mark) + ToBase64(nonce + encrypted + cipher.Tag());
}

std::optional<std::string> Open(std::string_view sealed, std::string_view name,
                                std::string_view key) {
  if (!IsSealed(sealed)) return {};
  const std::string bytes = FromBase64(std::string(sealed.substr(Mark.size()))).value_or("");
  // Invalid Base64 has become an empty string and ends here, too. An empty text seals to exactly
  // 12 + 16 = 28 bytes.
  if (bytes.size() < NonceSize + TagSize) return {};
  // For 33 bytes the tag starts at 17, which leaves bytes 12 to 16 as the encrypted text.
  const std::size_t tag = bytes.size() - TagSize;
  Cipher cipher(false, key, std::string_view(bytes).substr(0, NonceSize), name);
  auto text = cipher.Update(std::string_view(bytes).substr(NonceSize, tag - NonceSize));
  cipher.SetTag(bytes.substr(tag));
  // Until this check succeeds the decrypted text may be forged, so it must not be returned
  // earlier.
  if (!cipher.Finish()) return {};
  return text;
}

bool IsSealed(std::string_view text) {
  return text.starts_with(Mark);
}

}  // namespace Qorvel::Authentication::SealedText
