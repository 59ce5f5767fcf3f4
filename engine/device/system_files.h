#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// What a Linux system tells in its folders /proc and /sys.
namespace Engine::SystemFiles {

using Path = std::filesystem::path;

/// The first line, trimmed; empty when there is no such file.
std::string ReadLine(const Path& file);
/// The number that the text begins with: "16384 kB".
std::optional<double> NumberIn(std::string_view text);
inline std::optional<double> ReadNumber(const Path& file) {
  return NumberIn(ReadLine(file));
}

/// What stands behind "name :" in a table; empty when it isn't there.
std::string FindLine(const Path& table, std::string_view name);

/// The entries of a folder whose names begin with `beginning`, sorted: "BAT0", "BAT1". Links are
/// followed.
std::vector<Path> Parts(const Path& folder, std::string_view beginning = {});

}  // namespace Engine::SystemFiles
