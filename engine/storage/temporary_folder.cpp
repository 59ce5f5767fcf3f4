/*
 * Makes folders with unique names and holds a lock on each for as long as it is used. The system
 * drops the lock when a program dies, so a folder with the common prefix that can be locked has no
 * owner and may be deleted.
 */
#include "engine/storage/temporary_folder.h"

#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <string>
#include <system_error>

#include "engine/storage/folders.h"

namespace Engine {

namespace fs = std::filesystem;

namespace {

constexpr auto Prefix = "glintara_";

OpenFile Open(const fs::path& folder) {
  // `O_NOFOLLOW` refuses links and `O_DIRECTORY` refuses plain files. Both then give an `OpenFile`
  // that is false, which `DeleteAbandoned` skips.
  return OpenFile(::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
}

/// Killed programs no longer lock their folders.
void DeleteAbandoned() {
  std::error_code ignored;
  for (const auto& entry : fs::directory_iterator(fs::temp_directory_path(), ignored)) {
    if (!entry.path().filename().string().starts_with(Prefix)) continue;
    OpenFile folder = Open(entry.path());
    if (folder && folder.TryLock()) fs::remove_all(entry.path(), ignored);
  }
}

}  // namespace

TemporaryFolder::TemporaryFolder() {
  do {
    // `/` binds before `+=`, so the X's join the prefix without a separator. `mkdtemp` then
    // replaces them in `name` itself.
    std::string name = fs::temp_directory_path() / Prefix += "XXXXXX";
    if (!::mkdtemp(name.data())) throw std::system_error(errno, std::generic_category(), name);
    _path = name;
    _lock = Open(_path);
    // If another program is deleting the folder at this moment, this waits until it has finished,
    // and the check below starts over with a new name.
    _lock.Lock();
  } while (!fs::exists(_path));  // until it was locked, others may have taken it for abandoned
}

TemporaryFolder::~TemporaryFolder() {
  // `_lock` is a member and is released after this body, so nobody else takes the folder while it
  // is being deleted.
  std::error_code ignored;
  fs::remove_all(_path, ignored);
}

TemporaryDataFolder::TemporaryDataFolder() {
  // The base class has already locked its folder. Locks of `flock` belong to each opening of a
  // file, so a second one, even in this program, can't get it and the folder stays.
  DeleteAbandoned();
  SetDataFolder(Path());
}

TemporaryDataFolder::~TemporaryDataFolder() {
  SetDataFolder({});
}

}  // namespace Engine
