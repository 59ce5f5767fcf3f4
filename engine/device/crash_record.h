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
  /// Of the program, at that time.
  std::string version;
  UtcTime time;
  /// The calls that led there, one a line, innermost first.
  std::string stack;
};

/// From now on, a fault that ends the program leaves a record in this file for the next start.
void RecordCrashes(const std::filesystem::path& file, const std::string& version);

/// What an earlier run has left there, if it was ended by a fault. It is told only once.
std::optional<CrashRecord> TakeCrashRecord(const std::filesystem::path& file);

}  // namespace Engine
