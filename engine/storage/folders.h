#pragma once

#include <filesystem>

namespace Engine {

/// Pictures, layouts, sounds and texts that came with the program.
const std::filesystem::path& AssetsFolder();
/// For tests. An empty path means the program's own folder again.
void SetAssetsFolder(std::filesystem::path folder);

/// Where the user keeps the settings of the program.
std::filesystem::path ConfigurationFolder();

/// What the program keeps between launches; the user's own, and closed to others. For any thread.
std::filesystem::path DataFolder();
/// See `TemporaryDataFolder`. An empty path means the user's own folder again.
void SetDataFolder(std::filesystem::path folder);

}  // namespace Engine
