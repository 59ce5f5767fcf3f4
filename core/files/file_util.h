#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>

#include "core/results/result.h"

/// Reads and writes whole files, and finds files in folders. For everything else there is
/// `std::filesystem`.
namespace Qorvel::Core::Util::FileUtil {

/// Calls `action` with the path of every file in the folder and its subfolders whose path contains
/// a match of the regular expression. The files of a folder come before those of its subfolders.
Result<std::string> RecurseFiles(const std::filesystem::path& folder, std::string_view pattern,
                                 const std::function<void(const std::string& path)>& action);

/// Both throw a `std::filesystem::filesystem_error` when it can't be done.
std::string ReadAllBytes(const std::filesystem::path& file);
/// Replaces the file as a whole.
void WriteAllBytes(const std::filesystem::path& file, std::string_view bytes);

}  // namespace Qorvel::Core::Util::FileUtil
