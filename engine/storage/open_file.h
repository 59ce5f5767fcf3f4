#pragma once

#include <filesystem>
#include <span>
#include <string>
#include <string_view>
#include <sys/types.h>
#include <utility>

namespace Engine {

/// A file that is closed when this is destroyed. Each function says whether it has worked; when it
/// hasn't, `errno` says why.
class OpenFile {
 public:
  /// `flags` are those of `open`: `O_CREAT` and so on. Only its owner can read a new file.
  static OpenFile ToWrite(const std::filesystem::path& path, int flags);

  OpenFile() = default;
  explicit OpenFile(int descriptor) : _descriptor(descriptor) {}
  ~OpenFile();
  OpenFile(OpenFile&& other) noexcept : _descriptor(std::exchange(other._descriptor, -1)) {}
  OpenFile& operator=(OpenFile&& other) noexcept {
    std::swap(_descriptor, other._descriptor);
    return *this;
  }

  explicit operator bool() const { return _descriptor >= 0; }

  /// At most as many bytes as `buffer` holds, 0 at the end, -1 when it fails.
  ssize_t Read(std::span<char> buffer);
  bool Write(std::string_view bytes);
  /// Adds all of the bytes to the end, or none. They replace `old_end`, with which the file ends
  /// now.
  bool Append(std::string_view bytes, std::string_view old_end = {});

  /// Gives the new place, or -1.
  off_t Seek(off_t place, int from);
  bool Cut(off_t size);
  /// Waits until the bytes are on the disk, where they outlast the machine's power.
  bool Flush();

  /// Waits until nobody else has locked the file. The lock lasts until it is closed.
  bool Lock();
  /// The same without waiting.
  bool TryLock();
  /// False when the file has been renamed or replaced since it was opened.
  bool IsAt(const std::string& path) const;

 private:
  int _descriptor = -1;
};

}  // namespace Engine
