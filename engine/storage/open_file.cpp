/*
 * Wraps the system's calls on one descriptor, which the destructor closes. Reads and writes go on
 * after a signal interrupts them, and `Append` builds on `Write`, `Seek` and `Cut` to undo what it
 * has half done. Failures come back as results with `errno` still set, so callers must look at it
 * before they call anything else.
 */
#include "engine/storage/open_file.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Engine {

// The permissions matter just when `O_CREAT` makes the file; an existing one keeps its own.
// `O_CLOEXEC` keeps the descriptor out of programs that this one starts.
OpenFile OpenFile::ToWrite(const std::filesystem::path& path, int flags) {
  return OpenFile(::open(path.c_str(), O_WRONLY | O_CLOEXEC | flags, S_IRUSR | S_IWUSR));
}

OpenFile::~OpenFile() {
  if (_descriptor >= 0) ::close(_descriptor);
}

ssize_t OpenFile::Read(std::span<char> buffer) {
  ssize_t count;
  do {
    count = ::read(_descriptor, buffer.data(), buffer.size());
  } while (count < 0 && errno == EINTR);
  return count;
}

bool OpenFile::Write(std::string_view bytes) {
  // The system may take fewer bytes than it is given: of 10 it may write 4, and the next round
  // offers the other 6. After a failure, some may already be in the file.
  while (!bytes.empty()) {
    const ssize_t count = ::write(_descriptor, bytes.data(), bytes.size());
    if (count < 0 && errno != EINTR) return false;
    if (count > 0) bytes.remove_prefix(static_cast<std::size_t>(count));
  }
  return true;
}

bool OpenFile::Append(std::string_view bytes, std::string_view old_end) {
  const auto replaced = static_cast<off_t>(old_end.size());
  // With 10 bytes in the file and 2 in `old_end`, writing starts at 8. A file shorter than
  // `old_end` makes the seek fail before anything has changed.
  const off_t start = Seek(-replaced, SEEK_END);
  if (start < 0) return false;
  if (Write(bytes)) return true;
  // The repair makes calls that can set `errno` themselves, so the reason of the first failure is
  // put back at the end.
  const int error = errno;
  Seek(start, SEEK_SET);
  Write(old_end);
  // Drops what was written beyond the old size: in the example, everything after byte 10.
  Cut(start + replaced);
  errno = error;
  return false;
}

off_t OpenFile::Seek(off_t place, int from) {
  return ::lseek(_descriptor, place, from);
}

bool OpenFile::Cut(off_t size) {
  return ::ftruncate(_descriptor, size) == 0;
}

bool OpenFile::Flush() {
  return ::fsync(_descriptor) == 0;
}

bool OpenFile::Lock() {
  return ::flock(_descriptor, LOCK_EX) == 0;
}

bool OpenFile::TryLock() {
  return ::flock(_descriptor, LOCK_EX | LOCK_NB) == 0;
}

// Names can change hands while a file is open, so this compares device and inode, which together
// identify a file. It is also false when nothing is at the path.
bool OpenFile::IsAt(const std::string& path) const {
  struct stat opened{};
  struct stat found{};
  return ::fstat(_descriptor, &opened) == 0 && ::stat(path.c_str(), &found) == 0 &&
         opened.st_dev == found.st_dev && opened.st_ino == found.st_ino;
}

}  // namespace Engine
