/*
 * Makes RSA keys, and signs and verifies texts, with OpenSSL. Each function reads its key from the
 * PEM text again and frees it at the end, so nothing is kept between calls. Making a key or a
 * signature throws when it fails, while the two checks return false.
 */
#include "core/values/signatures.h"

#include <memory>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <stdexcept>

#include "core/values/base64.h"

namespace Qorvel::Core::Util::Signatures {

namespace {

using Key = std::unique_ptr<EVP_PKEY, decltype([](EVP_PKEY* key) { EVP_PKEY_free(key); })>;
using Check =
    std::unique_ptr<EVP_PKEY_CTX, decltype([](EVP_PKEY_CTX* check) { EVP_PKEY_CTX_free(check); })>;
using Memory = std::unique_ptr<BIO, decltype([](BIO* memory) { BIO_free(memory); })>;
using Digest =
    std::unique_ptr<EVP_MD_CTX, decltype([](EVP_MD_CTX* hash) { EVP_MD_CTX_free(hash); })>;

void Expect(bool success) {
  if (!success) throw std::runtime_error("The key can't be used.");
}

const unsigned char* Bytes(std::string_view text) {
  return reinterpret_cast<const unsigned char*>(text.data());
}

// Reads the text in place, without a copy, so `pem` has to outlive the result.
Memory Open(const std::string& pem) {
  return Memory(BIO_new_mem_buf(pem.data(), static_cast<int>(pem.size())));
}

Key ReadPrivateKey(const std::string& pem) {
  return Key(PEM_read_bio_PrivateKey(Open(pem).get(), nullptr, nullptr, nullptr));
}

// The pointer leads into the memory and no zero ends the text, so the size is needed. The text is
// copied before the memory is freed.
std::string TextOf(const Memory& memory) {
  const char* text = nullptr;
  const long size = BIO_get_mem_data(memory.get(), &text);
  return {text, static_cast<std::size_t>(size)};
}

}  // namespace

std::string NewPrivateKey() {
  const Key key(EVP_RSA_gen(2048));
  const Memory memory(BIO_new(BIO_s_mem()));
  // Without a cipher the key is written unencrypted, so whoever has the text has the key.
  Expect(key &&
         PEM_write_bio_PrivateKey(memory.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr));
  return TextOf(memory);
}

bool IsPrivateKey(const std::string& pem) {
  const Key key = ReadPrivateKey(pem);
  const Check check(key ? EVP_PKEY_CTX_new(key.get(), nullptr) : nullptr);
  // Reading shows only that the PEM can be decoded; this tests whether the parts of the key fit
  // together. Errors can be negative, so only 1 counts as success.
  return check && EVP_PKEY_check(check.get()) == 1;
}

std::string PublicKeyOf(const std::string& private_key) {
  const Memory memory(BIO_new(BIO_s_mem()));
  const Key key = ReadPrivateKey(private_key);
  Expect(key && PEM_write_bio_PUBKEY(memory.get(), key.get()));
  return TextOf(memory);
}

std::string Sign(std::string_view text, const std::string& private_key) {
  const Key key = ReadPrivateKey(private_key);
  Expect(key != nullptr);
  const Digest digest(EVP_MD_CTX_new());
  // The most that a signature can take: 256 bytes with 2048 bits. `size` goes in as the room there
  // is and comes out as the length used.
  std::string signature(static_cast<std::size_t>(EVP_PKEY_get_size(key.get())), '\0');
  std::size_t size = signature.size();
  Expect(EVP_DigestSignInit(digest.get(), nullptr, EVP_sha256(), nullptr, key.get()) == 1 &&
         EVP_DigestSign(digest.get(), reinterpret_cast<unsigned char*>(signature.data()), &size,
                        Bytes(text), text.size()) == 1);
  return ToBase64(std::string_view(signature).substr(0, size));
}

bool IsSigned(std::string_view text, std::string_view signature, const std::string& public_key) {
  const Key key(PEM_read_bio_PUBKEY(Open(public_key).get(), nullptr, nullptr, nullptr));
  const auto bytes = FromBase64(std::string(signature));
  if (!key || !bytes) return false;
  const Digest digest(EVP_MD_CTX_new());
  // 1 means that the signature matches. 0 and negative results, for a mismatch or an error, both
  // become false.
  return EVP_DigestVerifyInit(digest.get(), nullptr, EVP_sha256(), nullptr, key.get()) == 1 &&
         EVP_DigestVerify(digest.get(), Bytes(*bytes), bytes->size(), Bytes(text), text.size()) ==
             1;
}

}  // namespace Qorvel::Core::Util::Signatures
