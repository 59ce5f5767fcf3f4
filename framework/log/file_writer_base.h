#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <system_error>
#include <vector>

#include "engine/runtime/clock.h"
#include "framework/log/logger_config.h"

namespace Qtr::Systems::Logging {

/// The log files in a folder. A new file begins with every launch, and when the last one is too
/// large or a day old. Then the oldest files are deleted. For one thread at a time. Errors are
/// reported on the console.
class FileWriterBase {
 public:
  explicit FileWriterBase(const LoggerConfig& config);
  virtual ~FileWriterBase() = default;

  /// Appends the lines and an empty line. What doesn't fit on a full disk is tried again with the
  /// next lines.
  void WriteToFile(std::string_view lines);

  /// The text of all files, the oldest first.
  std::string ReadLogs() const;

 protected:
  /// Appends all of the text, or nothing.
  virtual std::error_code Append(const std::filesystem::path& file, std::string_view text) = 0;
  virtual std::string Read(const std::filesystem::path& file, std::error_code& error) const = 0;

 private:
  void BeginFile();
  /// All of the lines or none.
  std::error_code Grow(std::string_view lines);
  bool IsFileDone() const;
  std::vector<std::filesystem::path> FindFiles() const;
  void RemoveOldFiles() const;

  const LoggerConfig _config;
  std::filesystem::path _file;
  Engine::UtcTime _file_begin;
  std::uintmax_t _file_size = 0;  // before encryption
  std::string _unwritten;
};

}  // namespace Qtr::Systems::Logging
