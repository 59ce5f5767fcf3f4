#pragma once

/// What games know of these servers, as in their configuration.
namespace Glintara::Servers::ClientSettings {

inline constexpr int AppId = 5000001;
inline constexpr auto LoginSalt = "0123456789abcdef0123456789abcdef";
inline constexpr auto CatalogKey =
    "0123456789abcdef0123456789abcdef0123456789abcdef0123456789abcdef"
    "0123456789abcdef0123456789abcdef0123456789abcdef0123456789abcdef";

}  // namespace Glintara::Servers::ClientSettings
