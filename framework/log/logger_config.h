#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>

#include "engine/runtime/clock.h"

namespace Qtr::Systems::Logging {

/// How a log is kept.
struct LoggerConfig {
  /// The folder of the log files. Without one the log stays in memory.
  std::filesystem::path Path;
  std::string LogPrefix = "qorvel-";
  /// Files of this age in days are deleted. With 0, files are never deleted for their age, and each
  /// launch writes one file, however large.
  int RotationThreshold = 0;
  std::uintmax_t MaxFileSize = 128 * 1024;
  std::uintmax_t MaxTotalLogSize = 1536 * 1024;
  int MaxArchiveFiles = 5;

  /// Lines are written when there are this many, and at least this often. With an interval of 0,
  /// each is written at once.
  int MaxEntryCount = 10;
  Engine::Seconds AutoSaveInterval{10};

  /// Logs errors and exceptions that are reported on the console.
  bool EnableNativeLogs = false;
  bool IsProductionMode = false;
  /// Keeps what is logged at `Debug` out of the log when it is in production.
  bool SkipDebugLogsInProduction = false;
  /// Encrypts the files with its first 32 bytes.
  std::optional<std::string> EncryptionPassword;
};

}  // namespace Qtr::Systems::Logging
