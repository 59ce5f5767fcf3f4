/*
 * Works on the device's own files and passes on the system's error codes. Whole-file reads and
 * writes, and the writes of a stream, give `StorageProfiler` their byte counts once they have
 * worked. Both folder listings share one walk, and a stream owns the open file that it changes.
 */
#include "core/files/file_system.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <utility>

#include "core/files/storage_profiler.h"
#include "engine/storage/files.h"
#include "engine/storage/open_file.h"

namespace Qorvel::Core::Util {

namespace fs = std::filesystem;

namespace {

// Reads `errno`, which later calls may overwrite, so nothing else may run between a failed
// operation and this.
std::error_code ErrorUnless(bool has_worked) {
  return has_worked ? std::error_code() : std::error_code(errno, std::generic_category());
}

class FileStreamInSystem final : public IFileStreamWrapper {
 public:
  FileStreamInSystem(fs::path path, Engine::OpenFile file)
      : _path(std::move(path)), _file(std::move(file)) {}

  std::uint64_t Length() override { return static_cast<std::uint64_t>(_file.Seek(0, SEEK_END)); }
  std::error_code Append(std::string_view bytes) override {
    return Written(_file.Append(bytes), bytes);
  }
  std::error_code Write(std::uint64_t place, std::string_view bytes) override {
    // Seeks first, as `Length` and earlier writes move the position. When the seek fails, nothing
    // is written and the error is that of the seek.
    return Written(_file.Seek(static_cast<off_t>(place), SEEK_SET) >= 0 && _file.Write(bytes),
                   bytes);
  }
  std::error_code Cut(std::uint64_t length) override {
    return ErrorUnless(_file.Cut(static_cast<off_t>(length)));
  }
  std::error_code Flush() override { return ErrorUnless(_file.Flush()); }

 private:
  std::error_code Written(bool has_worked, std::string_view bytes) const {
    if (has_worked) StorageProfiler::RegisterStorageOutputTransfer(_path.native(), bytes.size());
    return ErrorUnless(has_worked);
  }

  const fs::path _path;
  Engine::OpenFile _file;
};

int Flags(FileMode mode) {
  switch (mode) {
    case FileMode::Open:
      return 0;
    case FileMode::OpenOrCreate:
      return O_CREAT;
    case FileMode::Create:
      return O_CREAT | O_TRUNC;
    case FileMode::CreateNew:
      break;
  }
  // With `O_EXCL`, opening fails if the file exists. A mode outside the enum gets these flags too,
  // and so can't empty a file.
  return O_CREAT | O_EXCL;
}

std::vector<fs::path> PathsIn(const fs::path& folder, bool are_folders, std::error_code& error) {
  std::vector<fs::path> paths;
  fs::directory_iterator entry(folder, error);
  // When a step fails, the paths found so far are returned along with the error.
  while (!error && entry != fs::directory_iterator()) {
    std::error_code gone_meanwhile;
    // An entry that can't be examined counts as no folder: it is listed with the files and doesn't
    // end the walk. A link to a folder counts as a folder.
    if (entry->is_directory(gone_meanwhile) == are_folders) paths.push_back(entry->path());
    entry.increment(error);
  }
  // The system gives the entries in no particular order.
  std::ranges::sort(paths);
  return paths;
}

}  // namespace

std::vector<fs::path> FileSystem::GetFiles(const Path& folder, std::error_code& error) {
  return PathsIn(folder, false, error);
}

std::vector<fs::path> FileSystem::GetDirectories(const Path& folder, std::error_code& error) {
  return PathsIn(folder, true, error);
}

std::error_code FileSystem::CreateDirectory(const Path& folder) {
  std::error_code error;
  fs::create_directories(folder, error);
  return error;
}

std::string FileSystem::ReadAllBytes(const Path& file, std::error_code& error) {
  std::string bytes = Engine::ReadFile(file, error);
  if (!error) StorageProfiler::RegisterStorageInputTransfer(file.native(), bytes.size());
  return bytes;
}

std::error_code FileSystem::WriteAllBytes(const Path& file, std::string_view bytes) {
  const auto error = Engine::ReplaceFile(file, bytes);
  if (!error) StorageProfiler::RegisterStorageOutputTransfer(file.native(), bytes.size());
  return error;
}

std::unique_ptr<IFileStreamWrapper> FileSystem::FileStream(const Path& file, FileMode mode,
                                                           std::error_code& error) {
  auto open_file = Engine::OpenFile::ToWrite(file, Flags(mode));
  error = ErrorUnless(static_cast<bool>(open_file));
  if (error) return nullptr;
  return std::make_unique<FileStreamInSystem>(file, std::move(open_file));
}

bool FileSystem::Exists(const Path& path) {
  // A path that can't be examined counts as not there.
  std::error_code unreachable;
  return fs::exists(path, unreachable);
}

std::error_code FileSystem::Move(const Path& from, const Path& to) {
  // On POSIX systems, renaming replaces an existing file without an error, so a taken target is
  // refused here.
  if (Exists(to)) return std::make_error_code(std::errc::file_exists);
  std::error_code error;
  fs::rename(from, to, error);
  return error;
}

std::error_code FileSystem::Delete(const Path& path, bool recursive) {
  std::error_code error;
  // Both calls treat a missing path as nothing to do, so deleting it is a success.
  recursive ? fs::remove_all(path, error) : fs::remove(path, error);
  return error;
}

std::error_code FileSystem::SetAttributes(const Path& path, fs::perms permissions) {
  std::error_code error;
  // Replaces the old permissions as a whole instead of adding to them.
  fs::permissions(path, permissions, error);
  return error;
}

}  // namespace Qorvel::Core::Util
