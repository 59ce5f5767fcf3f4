#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <system_error>

namespace Engine {

/// The whole file; `error` says why there is none.
std::string ReadFile(const std::filesystem::path& file, std::error_code& error);

/// Replaces the file as a whole: whenever the machine stops, it holds the old bytes or the new
/// ones. Only its owner can read it.
[[nodiscard]] std::error_code ReplaceFile(const std::filesystem::path& file,
                                          std::string_view bytes);

}  // namespace Engine
