/*
 * Works out where assets, settings and data lie: assets by climbing from the executable, the
 * user's folders from environment variables or else below the home folder. The search for assets
 * runs once, and a folder that was set goes before its result. The data folder is found and
 * created when first needed, then remembered under a mutex until SetDataFolder changes it, while
 * the settings folder is worked out anew at each call and not created.
 */
#include "engine/storage/folders.h"

#include <cstdlib>
#include <mutex>
#include <pwd.h>
#include <system_error>
#include <unistd.h>
#include <utility>

#include "engine/runtime/console.h"

namespace Engine {

namespace fs = std::filesystem;

namespace {

constexpr auto ProgramName = "glintara";

fs::path assets_folder;

std::mutex data_folder_mutex;
fs::path data_folder;

/// An installed program finds `share/glintara/assets` above itself, one that was just built the
/// `assets` of its source tree.
fs::path FindAssets() {
  std::error_code error;
  const fs::path program = fs::read_symlink("/proc/self/exe", error);
  // For /opt/game/bin/program this tries /opt/game/bin, /opt/game and /opt, and stops at the root,
  // which has no relative path. If the link can't be read, the path is empty and the loop doesn't
  // start.
  for (fs::path above = program.parent_path(); above.has_relative_path();
       above = above.parent_path()) {
    for (const fs::path& candidate : {above / "share" / ProgramName / "assets", above / "assets"}) {
      if (fs::is_directory(candidate, error)) return candidate;
    }
  }
  Console::Error("There is no folder \"assets\" above " + program.string());
  return {};
}

fs::path HomeFolder() {
  // An empty HOME counts as none; then the user database answers, and at last the root.
  if (const char* home = std::getenv("HOME"); home && *home) return home;
  const passwd* user = getpwuid(getuid());
  return user ? user->pw_dir : "/";
}

/// The program's own folder within one of the user's. The environment variable `variable` may say
/// where that is.
fs::path UserFolder(const char* variable, const char* usual) {
  const char* chosen = std::getenv(variable);
  // A relative path in the variable is ignored, as it would depend on the working directory.
  const fs::path base = chosen && fs::path(chosen).is_absolute() ? chosen : HomeFolder() / usual;
  return base / ProgramName;
}

void MakePrivateFolder(const fs::path& folder) {
  std::error_code error;
  // True just when the folder was made now, so one that existed keeps the permissions its user
  // gave it.
  if (fs::create_directories(folder, error)) {
    fs::permissions(folder, fs::perms::owner_all, error);
  }
  if (error) Console::Error("Can't make the folder " + folder.string() + ": " + error.message());
}

}  // namespace

const fs::path& AssetsFolder() {
  static const fs::path own_folder = FindAssets();
  return assets_folder.empty() ? own_folder : assets_folder;
}

void SetAssetsFolder(fs::path folder) {
  assets_folder = std::move(folder);
}

fs::path ConfigurationFolder() {
  return UserFolder("XDG_CONFIG_HOME", ".config");
}

fs::path DataFolder() {
  const std::scoped_lock lock(data_folder_mutex);
  if (data_folder.empty()) {
    data_folder = UserFolder("XDG_DATA_HOME", ".local/share");
    MakePrivateFolder(data_folder);
  }
  // Returned as a copy, since another thread may set the folder as soon as the lock is gone.
  return data_folder;
}

void SetDataFolder(fs::path folder) {
  const std::scoped_lock lock(data_folder_mutex);
  data_folder = std::move(folder);
}

}  // namespace Engine
