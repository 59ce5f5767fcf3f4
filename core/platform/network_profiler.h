#pragma once

#include <cstdint>
#include <string_view>

/// Where transfers over the network get reported. Switched off in this program: nothing is
/// measured.
namespace Qorvel::Core::Net::NetworkProfiler {

inline constexpr bool IsEnabled = false;

inline void RegisterNetworkIncomingTransfer(std::string_view /*url*/, std::uint64_t /*size*/) {}
inline void RegisterNetworkOutgoingTransfer(std::string_view /*url*/, std::uint64_t /*size*/) {}

}  // namespace Qorvel::Core::Net::NetworkProfiler
