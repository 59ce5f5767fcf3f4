#include "app/game_log.h"

#include <chrono>

#include "engine/storage/folders.h"
#include "framework/log/qtr_logger.h"
#include "framework/web/game_version.h"

namespace Glintara {

using namespace std::chrono_literals;
using Qtr::Systems::Logging::QtrLogger;

GameLog::GameLog() {
  QtrLogger::Initialize({.Path = Engine::DataFolder(),
                         .LogPrefix = "qtrgl-",
                         .RotationThreshold = 3,
                         .MaxArchiveFiles = 100,
                         .AutoSaveInterval = 5s,
                         .EnableNativeLogs = true});
  QtrLogger::Info("Version: " + Qtr::Build::GameVersion().Version());
}

GameLog::~GameLog() {
  QtrLogger::Terminate();
}

}  // namespace Glintara
