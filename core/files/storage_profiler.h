#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "core/files/transfer_profile.h"

/// Counts how much is read from and written to files. It is switched off in this program, so it
/// counts nothing and has no result.
namespace Qorvel::Core::Util::StorageProfiler {

inline constexpr bool IsEnabled = false;
/// Whether it counts from now on.
inline bool TryActivate() {
  return false;
}

inline constexpr TransferWords Words{.Title = "Storage Profiling Results",
                                     .Traffic = "Storage transfer",
                                     .Target = "File",
                                     .Targets = "files",
                                     .TargetKey = "file",
                                     .Input = "input",
                                     .Output = "output",
                                     .RecordType = "storageProfiling"};

inline void RegisterStorageInputTransfer(std::string_view /*file*/, std::uint64_t /*size*/) {}
inline void RegisterStorageOutputTransfer(std::string_view /*file*/, std::uint64_t /*size*/) {}
inline std::optional<TransferProfile> GetStorageProfilingResult() {
  return {};
}

}  // namespace Qorvel::Core::Util::StorageProfiler
