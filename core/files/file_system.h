#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <system_error>
#include <vector>

namespace Qorvel::Core::Util {

/// An open file, which is closed when this is destroyed.
class IFileStreamWrapper {
 public:
  virtual ~IFileStreamWrapper() = default;

  virtual std::uint64_t Length() = 0;
  /// Adds all of the bytes to the end, or none.
  [[nodiscard]] virtual std::error_code Append(std::string_view bytes) = 0;
  /// Replaces what is at this place.
  [[nodiscard]] virtual std::error_code Write(std::uint64_t place, std::string_view bytes) = 0;
  /// Leaves only the beginning, `length` bytes of it.
  [[nodiscard]] virtual std::error_code Cut(std::uint64_t length) = 0;
  /// Waits until the bytes are on the disk, where they outlast the device's power.
  virtual std::error_code Flush() = 0;
};

enum class FileMode {
  Open,          // a file that is there
  OpenOrCreate,  // the same, or an empty one
  Create,        // an empty one, whatever was there
  CreateNew,     // an empty one, where nothing was
};

/// The files and folders of a package that takes such an object. It can be replaced, so that a
/// package keeps its files elsewhere, or a test can pretend that the disk is full. A function that
/// fails gives the reason and changes nothing.
class IFileSystem {
 public:
  using Path = std::filesystem::path;

  virtual ~IFileSystem() = default;

  /// Sorted, with the path of the folder.
  virtual std::vector<Path> GetFiles(const Path& folder, std::error_code& error) = 0;
  virtual std::vector<Path> GetDirectories(const Path& folder, std::error_code& error) = 0;
  /// Also creates the folders above it. It is no error when the folder exists.
  virtual std::error_code CreateDirectory(const Path& folder) = 0;

  virtual std::string ReadAllBytes(const Path& file, std::error_code& error) = 0;
  /// Replaces the file as a whole.
  [[nodiscard]] virtual std::error_code WriteAllBytes(const Path& file, std::string_view bytes) = 0;
  /// Opens a file to change it. Null when that fails.
  virtual std::unique_ptr<IFileStreamWrapper> FileStream(const Path& file, FileMode mode,
                                                         std::error_code& error) = 0;

  // A file, or a folder.
  virtual bool Exists(const Path& path) = 0;
  /// Never replaces what is there.
  virtual std::error_code Move(const Path& from, const Path& to) = 0;
  /// Without `recursive`, only an empty folder is deleted.
  virtual std::error_code Delete(const Path& path, bool recursive = false) = 0;
  virtual std::error_code SetAttributes(const Path& path, std::filesystem::perms permissions) = 0;
};

/// The files of the device. The `StorageProfiler` is told what is read and written.
class FileSystem : public IFileSystem {
 public:
  std::vector<Path> GetFiles(const Path& folder, std::error_code& error) override;
  std::vector<Path> GetDirectories(const Path& folder, std::error_code& error) override;
  std::error_code CreateDirectory(const Path& folder) override;
  std::string ReadAllBytes(const Path& file, std::error_code& error) override;
  std::error_code WriteAllBytes(const Path& file, std::string_view bytes) override;
  std::unique_ptr<IFileStreamWrapper> FileStream(const Path& file, FileMode mode,
                                                 std::error_code& error) override;
  bool Exists(const Path& path) override;
  std::error_code Move(const Path& from, const Path& to) override;
  std::error_code Delete(const Path& path, bool recursive = false) override;
  std::error_code SetAttributes(const Path& path, std::filesystem::perms permissions) override;
};

}  // namespace Qorvel::Core::Util
