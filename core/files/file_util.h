#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>

#include "core/results/result.h"

/// Whole files, and walks through folders. For the rest there is `std::filesystem`.
namespace Qorvel::Core::Util::FileUtil {

/// Calls `action` with the path of every file in the folder and below it that the regular
/// expression is found in, those of a folder before those of the folders in it.
Result<std::string> RecurseFiles(const std::filesystem::path& folder, std::string_view pattern,
                                 const std::function<void(const std::string& path)>& action);

/// Both throw a `std::filesystem::filesystem_error` when it can't be done.
std::string ReadAllBytes(const std::filesystem::path& file);
/// Puts the new file in the place of the old one when it is complete.
void WriteAllBytes(const std::filesystem::path& file, std::string_view bytes);

}  // namespace Qorvel::Core::Util::FileUtil
