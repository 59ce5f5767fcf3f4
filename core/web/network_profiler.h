#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "core/files/transfer_profile.h"

/// Where transfers over the network are reported. This program has it switched off, as it has the
/// `StorageProfiler`.
namespace Qorvel::Core::Net::NetworkProfiler {

inline constexpr bool IsEnabled = false;

inline constexpr Util::TransferWords Words{.Title = "Network Profiling Results",
                                           .Traffic = "Network traffic",
                                           .Target = "URL",
                                           .Targets = "URLs",
                                           .TargetKey = "url",
                                           .Input = "incoming",
                                           .Output = "outgoing",
                                           .RecordType = "networkProfiling"};

inline void RegisterNetworkIncomingTransfer(std::string_view /*url*/, std::uint64_t /*size*/) {}
inline void RegisterNetworkOutgoingTransfer(std::string_view /*url*/, std::uint64_t /*size*/) {}
inline std::optional<Util::TransferProfile> GetNetworkProfilingResult() {
  return {};
}

}  // namespace Qorvel::Core::Net::NetworkProfiler
