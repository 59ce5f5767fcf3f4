#pragma once

#include <cstdint>
#include <filesystem>
#include <string>

/// What games know of these servers, as in their configuration.
namespace Glintara::Servers::ClientSettings {

inline constexpr int AppId = 5000001;
inline constexpr int HeartbeatAppId = 5000002;
inline constexpr auto LoginSalt = "0123456789abcdef0123456789abcdef";
inline constexpr auto CatalogKey =
    "0123456789abcdef0123456789abcdef0123456789abcdef0123456789abcdef"
    "0123456789abcdef0123456789abcdef0123456789abcdef0123456789abcdef";

/// What the servers write to a file beside their store, for games to read.
struct Notice {
  /// The port of the web services on this machine.
  std::uint16_t Port = 8443;
  std::uint16_t GamePort = 7070;
  /// The store was damaged, and is a new one now.
  bool BeginsAnew = false;
  /// Why the servers couldn't start.
  std::string Trouble;

  /// Reads the last notice. Without one, the ports are the usual ones.
  static Notice Read(const std::filesystem::path& folder);
  void Write(const std::filesystem::path& folder) const;
};

/// All settings, one a line. `folder` is where the servers keep their store.
std::string Text(const std::filesystem::path& folder);

}  // namespace Glintara::Servers::ClientSettings
