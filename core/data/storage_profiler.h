#pragma once

#include <cstdint>
#include <string_view>

/// Where whole files that are read and written get reported. Switched off in this program: nothing
/// is measured, and callers that would have to measure look at `IsEnabled` first.
namespace Qorvel::Core::Util::StorageProfiler {

inline constexpr bool IsEnabled = false;

inline void RegisterStorageInputTransfer(std::string_view /*file*/, std::uint64_t /*size*/) {}
inline void RegisterStorageOutputTransfer(std::string_view /*file*/, std::uint64_t /*size*/) {}

}  // namespace Qorvel::Core::Util::StorageProfiler
