#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "engine/runtime/clock.h"

namespace Engine {

/// How a fault has ended an earlier run of the program.
struct CrashRecord {
  /// "Segmentation fault"
  std::string reason;
  /// The program's version at that time.
  std::string version;
  UtcTime time;
  /// The calls that led there, one a line, innermost first.
  std::string stack;
};

/// From now on, a fault that ends the program leaves a record in this file for the next start.
void RecordCrashes(const std::filesystem::path& file, const std::string& version);

/// The record of an earlier run, if a fault has ended it. Each record is returned only once.
std::optional<CrashRecord> TakeCrashRecord(const std::filesystem::path& file);

}  // namespace Engine
