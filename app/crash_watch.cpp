#include "app/crash_watch.h"

#include "engine/storage/folders.h"
#include "framework/web/game_version.h"

namespace Glintara {

namespace {

std::filesystem::path RecordFile() {
  return Engine::DataFolder() / "crash.txt";
}

}  // namespace

CrashWatch::CrashWatch() : _last(Engine::TakeCrashRecord(RecordFile())) {
  if (_last) _current.emplace(*_last);
  Engine::RecordCrashes(RecordFile(), Qtr::Build::GameVersion().Version());
}

}  // namespace Glintara
