#pragma once

#include "framework/log/file_writer_base.h"

namespace Qtr::Systems::Logging {

/// Each file is one text, encrypted with AES-256 in CBC mode from a fixed first vector.
class EncryptedFileWriter final : public FileWriterBase {
 public:
  EncryptedFileWriter(const LoggerConfig& config, std::string password);

  /// Replaces a whole file by this text, encrypted in the same way.
  [[nodiscard]] static std::error_code WriteStringToFile(const std::filesystem::path& file,
                                                         std::string_view text,
                                                         std::string password);

 private:
  std::error_code Append(const std::filesystem::path& file, std::string_view text) override;
  std::string Read(const std::filesystem::path& file, std::error_code& error) const override;

  const std::string _key;
};

}  // namespace Qtr::Systems::Logging
