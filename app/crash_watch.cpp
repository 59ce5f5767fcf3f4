/*
 * Both sides use one file in the data folder: what a fault writes there in one run, the next start
 * takes from it.
 */
#include "app/crash_watch.h"

#include "engine/storage/folders.h"
#include "framework/web/game_version.h"

namespace Glintara {

namespace {

std::filesystem::path RecordFile() {
  return Engine::DataFolder() / "crash.txt";
}

}  // namespace

void WatchForCrashes() {
  Engine::RecordCrashes(RecordFile(), Qtr::Build::GameVersion().Version());
}

LastCrash::LastCrash() : _record(Engine::TakeCrashRecord(RecordFile())) {
  if (_record) _current.emplace(*_record);
}

}  // namespace Glintara
