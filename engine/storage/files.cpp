#include "engine/storage/files.h"

#include <array>
#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <span>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace Engine {

namespace {

std::error_code LastError() {
  return {errno, std::generic_category()};
}

class OpenFile {
 public:
  explicit OpenFile(int descriptor) : _descriptor(descriptor) {}
  ~OpenFile() {
    if (_descriptor >= 0) ::close(_descriptor);
  }
  OpenFile(const OpenFile&) = delete;
  OpenFile& operator=(OpenFile&& other) noexcept {
    std::swap(_descriptor, other._descriptor);
    return *this;
  }

  explicit operator bool() const { return _descriptor >= 0; }

  /// At most as many bytes as `buffer` holds, 0 at the end, -1 with `errno` set.
  ssize_t Read(std::span<char> buffer) {
    ssize_t count;
    do {
      count = ::read(_descriptor, buffer.data(), buffer.size());
    } while (count < 0 && errno == EINTR);
    return count;
  }

  bool Write(std::string_view bytes) {
    while (!bytes.empty()) {
      const ssize_t count = ::write(_descriptor, bytes.data(), bytes.size());
      if (count < 0 && errno != EINTR) return false;
      if (count > 0) bytes.remove_prefix(static_cast<std::size_t>(count));
    }
    return true;
  }

  /// Gives the new place, or -1 with `errno` set.
  off_t Seek(off_t place, int from) { return ::lseek(_descriptor, place, from); }
  bool Cut(off_t size) { return ::ftruncate(_descriptor, size) == 0; }

  bool Flush() { return ::fsync(_descriptor) == 0; }

  /// Waits until nobody else has locked the file. The lock lasts until it is closed.
  bool Lock() { return ::flock(_descriptor, LOCK_EX) == 0; }
  /// False when the file has been renamed or replaced since it was opened.
  bool IsAt(const std::string& path) const {
    struct stat opened{};
    struct stat found{};
    return ::fstat(_descriptor, &opened) == 0 && ::stat(path.c_str(), &found) == 0 &&
           opened.st_dev == found.st_dev && opened.st_ino == found.st_ino;
  }

 private:
  int _descriptor;
};

}  // namespace

std::string ReadFile(const std::filesystem::path& path, std::error_code& error) {
  error.clear();
  OpenFile file(::open(path.c_str(), O_RDONLY | O_CLOEXEC));
  std::string bytes;
  std::array<char, 16384> buffer;
  ssize_t count = file ? file.Read(buffer) : -1;
  while (count > 0) {
    bytes.append(buffer.data(), static_cast<std::size_t>(count));
    count = file.Read(buffer);
  }
  if (count == 0) return bytes;
  error = LastError();
  return {};
}

std::error_code ReplaceFile(const std::filesystem::path& path, std::string_view bytes) {
  const std::string new_path = path.string() + ".new";
  const auto open = [&] {
    return ::open(new_path.c_str(), O_WRONLY | O_CREAT | O_NOFOLLOW | O_CLOEXEC, S_IRUSR | S_IWUSR);
  };
  OpenFile file(open());
  // Another writer may have put the file in its place while this one was waiting for it.
  while (file && file.Lock() && !file.IsAt(new_path)) file = OpenFile(open());
  if (!file) return LastError();
  if (file.Cut(0) && file.Write(bytes) && file.Flush() &&
      ::rename(new_path.c_str(), path.c_str()) == 0) {
    OpenFile folder(::open(path.parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    if (folder) folder.Flush();  // the new name lasts, too
    return {};
  }
  const std::error_code error = LastError();
  ::unlink(new_path.c_str());
  return error;
}

std::error_code AppendToFile(const std::filesystem::path& path, std::string_view bytes,
                             std::string_view old_end) {
  OpenFile file(::open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, S_IRUSR | S_IWUSR));
  const auto replaced = static_cast<off_t>(old_end.size());
  const off_t start = file ? file.Seek(-replaced, SEEK_END) : -1;
  if (start < 0) return LastError();
  if (file.Write(bytes)) return {};
  const std::error_code error = LastError();
  file.Seek(start, SEEK_SET);
  file.Write(old_end);
  file.Cut(start + replaced);
  return error;
}

}  // namespace Engine
