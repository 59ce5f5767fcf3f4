#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "core/files/transfer_profile.h"

/// Where whole files are reported that get read and written. This program has it switched off:
/// nothing is kept, and there is never a result.
namespace Qorvel::Core::Util::StorageProfiler {

inline constexpr bool IsEnabled = false;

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
