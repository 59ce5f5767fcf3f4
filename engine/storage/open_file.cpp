#include "engine/storage/open_file.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Engine {

OpenFile OpenFile::ToAppend(const std::filesystem::path& path) {
  return OpenFile(
      ::open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, S_IRUSR | S_IWUSR));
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
  return WriteSome(bytes) == bytes.size();
}

bool OpenFile::Append(std::string_view bytes) {
  const std::size_t written = WriteSome(bytes);
  if (written == bytes.size()) return true;
  const int error = errno;
  Cut(Seek(0, SEEK_END) - static_cast<off_t>(written));
  errno = error;
  return false;
}

std::size_t OpenFile::WriteSome(std::string_view bytes) {
  std::size_t written = 0;
  while (written < bytes.size()) {
    const ssize_t count = ::write(_descriptor, bytes.data() + written, bytes.size() - written);
    if (count < 0 && errno != EINTR) break;
    if (count > 0) written += static_cast<std::size_t>(count);
  }
  return written;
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

bool OpenFile::IsAt(const std::string& path) const {
  struct stat opened{};
  struct stat found{};
  return ::fstat(_descriptor, &opened) == 0 && ::stat(path.c_str(), &found) == 0 &&
         opened.st_dev == found.st_dev && opened.st_ino == found.st_ino;
}

}  // namespace Engine
