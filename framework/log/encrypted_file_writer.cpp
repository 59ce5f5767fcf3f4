/*
 * Encrypts log text so that a file that grew by many appends equals one encrypted in a single
 * pass. CBC chains each block to the one before, so an append needs just the last two blocks: one
 * as the vector, and one to decrypt, extend and encrypt again. Reading decrypts the whole file
 * from the fixed vector.
 */
#include "framework/log/encrypted_file_writer.h"

#include <algorithm>
#include <memory>
#include <openssl/evp.h>
#include <utility>

#include "engine/storage/files.h"

namespace Qtr::Systems::Logging {

namespace {

constexpr std::size_t KeySize = 32;
constexpr std::size_t BlockSize = 16;
// Not stored in the files. With a different value, the first block of existing logs would decrypt
// wrongly.
constexpr std::string_view InitializationVector = "glintara log 001";
static_assert(InitializationVector.size() == BlockSize);

enum class Direction { Decrypt, Encrypt };

/// The first 32 bytes, or the password with zeros behind it.
std::string KeyOf(std::string password) {
  // May exceed 32 bytes, as the cipher reads just the first 32: "sesame" gives 38, of which 6
  // letters and 26 zeros count.
  return std::move(password.append(KeySize, '\0'));
}

std::string Aes(Direction direction, std::string_view text, std::string_view key,
                std::string_view vector) {
  const auto bytes = [](std::string_view data) {
    return reinterpret_cast<const unsigned char*>(data.data());
  };
  const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(
      EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
  // Padding adds 1 to 16 bytes: 16 bytes of text become 32.
  std::string result(text.size() + BlockSize, '\0');
  auto* const out = reinterpret_cast<unsigned char*>(result.data());
  int length = 0;
  int last_length = 0;
  EVP_CipherInit_ex(context.get(), EVP_aes_256_cbc(), nullptr, bytes(key), bytes(vector),
                    direction == Direction::Encrypt);
  EVP_CipherUpdate(context.get(), out, &length, bytes(text), static_cast<int>(text.size()));
  // Fails for a text that was cut off. What has been decrypted then ends with the last whole block.
  if (!EVP_CipherFinal_ex(context.get(), out + length, &last_length)) last_length = 0;
  result.resize(static_cast<std::size_t>(length + last_length));
  return result;
}

}  // namespace

EncryptedFileWriter::EncryptedFileWriter(const LoggerConfig& config, std::string password)
    : FileWriterBase(config), _key(KeyOf(std::move(password))) {}

std::error_code EncryptedFileWriter::WriteStringToFile(const std::filesystem::path& file,
                                                       std::string_view text,
                                                       std::string password) {
  return Engine::ReplaceFile(
      file, Aes(Direction::Encrypt, text, KeyOf(std::move(password)), InitializationVector));
}

std::error_code EncryptedFileWriter::Append(const std::filesystem::path& file,
                                            std::string_view text) {
  std::error_code error;
  // With the vector in front, the first block has a predecessor like the others. An empty file
  // leaves just these 16 bytes, so `last` is 16 and `old_end` is empty.
  const std::string blocks = std::string(InitializationVector) + Engine::ReadFile(file, error);
  if (error && error != std::errc::no_such_file_or_directory) return error;
  // The last block was padded. It is encrypted again, with the new text after its own.
  const std::size_t last = std::max(blocks.size() - BlockSize, BlockSize);
  const std::string old_end = blocks.substr(last);
  const std::string vector = blocks.substr(last - BlockSize, BlockSize);
  const std::string new_end = Aes(Direction::Decrypt, old_end, _key, vector).append(text);
  // `old_end` is passed along because the new blocks take its place. 7 bytes in one block and 16
  // new ones are 23, encrypted as two blocks.
  return Engine::AppendToFile(file, Aes(Direction::Encrypt, new_end, _key, vector), old_end);
}

std::string EncryptedFileWriter::Read(const std::filesystem::path& file,
                                      std::error_code& error) const {
  return Aes(Direction::Decrypt, Engine::ReadFile(file, error), _key, InitializationVector);
}

}  // namespace Qtr::Systems::Logging
