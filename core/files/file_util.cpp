/*
 * Finds files by a pattern on their path, and turns the error codes of `FileSystem` into
 * exceptions for whole-file reads and writes. The pattern is compiled once, before the walk, which
 * then calls itself for each subfolder.
 */
#include "core/files/file_util.h"

#include <algorithm>
#include <re2/re2.h>
#include <system_error>
#include <vector>

#include "core/files/file_system.h"

namespace Qorvel::Core::Util::FileUtil {

namespace fs = std::filesystem;

namespace {

using Action = std::function<void(const std::string& path)>;

Result<std::string> Recurse(const fs::path& folder, const RE2& pattern, const Action& action) {
  // The folder is listed in full before any action runs, so an action may add or delete files in
  // it without disturbing the iteration. Exceptions from an action aren't caught here.
  std::vector<fs::path> files;
  std::vector<fs::path> folders;
  try {
    for (const fs::directory_entry& entry : fs::directory_iterator(folder)) {
      // `is_directory` follows links, so a link to a folder lands in neither list. Following one
      // that leads back up would walk in circles.
      if (!entry.is_directory()) {
        files.push_back(entry.path());
      } else if (!entry.is_symlink()) {
        folders.push_back(entry.path());
      }
    }
  } catch (const fs::filesystem_error&) {
    return Fail("Could not recurse files.", {}, {}, std::current_exception());
  }
  std::ranges::sort(files);
  std::ranges::sort(folders);
  for (const fs::path& file : files) {
    const std::string path = file.generic_string();
    if (RE2::PartialMatch(path, pattern)) action(path);
  }
  // A failure in a subfolder ends the whole walk, but actions that already ran stay done.
  for (const fs::path& inner : folders) TRY(Recurse(inner, pattern, action));
  return Result<std::string>::Success();
}

void ThrowIf(std::error_code error, const char* what, const fs::path& file) {
  if (error) throw fs::filesystem_error(what, file, error);
}

}  // namespace

Result<std::string> RecurseFiles(const fs::path& folder, std::string_view pattern,
                                 const Action& action) {
  // `Quiet` keeps RE2 from logging a malformed pattern, which is returned as a failure instead.
  const RE2 expression(pattern, RE2::Quiet);
  if (!expression.ok()) return Fail("Malformed pattern: " + expression.error());
  return Recurse(folder, expression, action);
}

std::string ReadAllBytes(const fs::path& file) {
  std::error_code error;
  std::string bytes = FileSystem().ReadAllBytes(file, error);
  ThrowIf(error, "Can't read", file);
  return bytes;
}

void WriteAllBytes(const fs::path& file, std::string_view bytes) {
  ThrowIf(FileSystem().WriteAllBytes(file, bytes), "Can't write", file);
}

}  // namespace Qorvel::Core::Util::FileUtil
