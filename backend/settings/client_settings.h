#pragma once

#include <filesystem>
#include <string>

/// What games know of these servers, as in their configuration.
namespace Glintara::Servers::ClientSettings {

inline constexpr int AppId = 5000001;
inline constexpr int HeartbeatAppId = 5000002;
/// Of the web services, on this machine.
inline constexpr int Port = 8443;
inline constexpr auto LoginSalt = "0123456789abcdef0123456789abcdef";
inline constexpr auto CatalogKey =
    "0123456789abcdef0123456789abcdef0123456789abcdef0123456789abcdef"
    "0123456789abcdef0123456789abcdef0123456789abcdef0123456789abcdef";

/// All of it, a line each. `folder` is where the servers keep their store.
std::string Text(const std::filesystem::path& folder);

}  // namespace Glintara::Servers::ClientSettings
