/*
 * Reads, replaces and extends files through OpenFile and reports failures as error codes. A
 * replacement is written under a second name, flushed and then renamed over the old file, so a
 * reader meets either the old bytes or the new. KeepDamagedFile joins reading and replacing to set
 * a copy aside.
 */
#include "engine/storage/files.h"

#include <array>
#include <cerrno>
#include <fcntl.h>
#include <unistd.h>

#include "engine/runtime/console.h"
#include "engine/storage/open_file.h"

namespace Engine {

namespace {

// Call it right after the failure, before another system call changes errno.
std::error_code LastError() {
  return {errno, std::generic_category()};
}

}  // namespace

std::string ReadFile(const std::filesystem::path& path, std::error_code& error) {
  error.clear();
  OpenFile file(::open(path.c_str(), O_RDONLY | O_CLOEXEC));
  std::string bytes;
  std::array<char, 16384> buffer;
  // A count of -1 stands for a failed open as well as a failed read, and 0 for the end. After a
  // failure the bytes read so far are dropped.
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
  const auto open = [&] { return OpenFile::ToWrite(new_path, O_CREAT | O_NOFOLLOW); };
  OpenFile file = open();
  // Another writer may have put the file in its place while this one was waiting for it.
  while (file && file.Lock() && !file.IsAt(new_path)) file = open();
  if (!file) return LastError();
  // Remains of a killed writer are cut off under the lock, since before that they could be the
  // bytes of a writer still at work. The rename comes after the flush, or a crash could leave the
  // name on unfinished bytes.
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
  OpenFile file = OpenFile::ToWrite(path, O_CREAT);
  return file && file.Append(bytes, old_end) ? std::error_code() : LastError();
}

std::error_code KeepDamagedFile(const std::filesystem::path& path) {
  std::string copy = path.string() + ".damaged";
  const std::size_t name_end = copy.size();
  std::error_code error;
  // Each round replaces what follows ".damaged", so the names run ".damaged", ".damaged2",
  // ".damaged3" and digits don't pile up.
  for (int number = 2; std::filesystem::exists(copy, error); ++number) {
    copy.replace(name_end, std::string::npos, std::to_string(number));
  }
  const std::string bytes = ReadFile(path, error);
  if (!error) error = ReplaceFile(copy, bytes);
  Console::Error(path.string() + " is damaged. " +
                 (error ? "It can't be copied: " + error.message() : "Kept as " + copy));
  return error;
}

}  // namespace Engine
