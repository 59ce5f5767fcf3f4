#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "core/data/json_value.h"
#include "engine/runtime/clock.h"

namespace Qorvel::Core::Util {

/// What was read from storage ("input") and written to it ("output").
struct StorageTransferInfo {
  std::vector<std::uint64_t> InputBytesList;  // the size of each read
  std::vector<std::uint64_t> OutputBytesList;
  std::set<std::string> TransferCallers;

  std::string ToString() const;
};

/// The traffic of one place in code.
struct StorageScopeInfo {
  std::string ScopeName;
  std::uint64_t NumberOfCalls = 0;
  StorageTransferInfo TransferInfo;
};

struct FileTransferInfo {
  std::string FileName;
  StorageTransferInfo TransferInfo;
};

struct StorageProfilingResult {
  std::vector<StorageScopeInfo> StorageScopeInfos;
  std::vector<FileTransferInfo> FileTransferInfos;
  StorageTransferInfo TotalTransferInfo;

  std::string ToString() const;
  /// A record for each file and, at the end, one for all.
  std::vector<JsonUtil::JsonObject> GetSummary(std::string_view run_id) const;
};

/// Where whole files are reported that get read and written. This program has it switched off:
/// nothing is kept, and there is never a result.
namespace StorageProfiler {

inline constexpr bool IsEnabled = false;

inline void RegisterStorageInputTransfer(std::string_view /*file*/, std::uint64_t /*size*/) {}
inline void RegisterStorageOutputTransfer(std::string_view /*file*/, std::uint64_t /*size*/) {}
inline std::optional<StorageProfilingResult> GetStorageProfilingResult() {
  return {};
}

}  // namespace StorageProfiler

}  // namespace Qorvel::Core::Util
