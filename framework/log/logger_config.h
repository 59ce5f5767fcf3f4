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
  /// The age in days at which a file goes. With 0 none goes for its age, and one launch writes one
  /// file, however large.
  int RotationThreshold = 0;
  std::uintmax_t MaxFileSize = 128 * 1024;
  std::uintmax_t MaxTotalLogSize = 1536 * 1024;
  int MaxArchiveFiles = 5;

  /// Lines are written as soon as there are this many, and at least this often; each at once with
  /// an interval of 0.
  int MaxEntryCount = 10;
  Engine::Seconds AutoSaveInterval{10};

  /// Takes the console's errors and exceptions into the log.
  bool EnableNativeLogs = false;
  bool IsProductionMode = false;
  /// Keeps what is logged at `Debug` out of the log when it is in production.
  bool SkipDebugLogsInProduction = false;
  /// Encrypts the files. Counts with its first 32 bytes.
  std::optional<std::string> EncryptionPassword;
};

}  // namespace Qtr::Systems::Logging
