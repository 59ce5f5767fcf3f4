#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <system_error>

namespace Engine {

/// The whole file; `error` says why there is none.
std::string ReadFile(const std::filesystem::path& file, std::error_code& error);

/// Replaces the file as a whole: whenever the machine stops, it holds the old bytes or the new
/// ones. Only its owner can read it. The new bytes are written to a file beside it, "values.new";
/// when the program is killed meanwhile, that stays there until the next call.
[[nodiscard]] std::error_code ReplaceFile(const std::filesystem::path& file,
                                          std::string_view bytes);

/// Appends to the file, or creates it so that only its owner can read it. `bytes` replace
/// `old_end`, the text with which the file ends now. When there isn't enough room for all of them,
/// the file stays as it was.
[[nodiscard]] std::error_code AppendToFile(const std::filesystem::path& file,
                                           std::string_view bytes, std::string_view old_end = {});

/// Copies a file that can't be read to "values.damaged" beside it, or to "values.damaged2" and so
/// on, and says so on the console. When that fails, the file must not be written anew.
[[nodiscard]] std::error_code KeepDamagedFile(const std::filesystem::path& file);

}  // namespace Engine
