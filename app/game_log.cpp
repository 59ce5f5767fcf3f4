/*
 * Sets up the log of the packages and that of the game, and notes a crash that ended an earlier
 * run. The order counts: the console appender is registered before the rule that names it, and
 * QtrLogger is initialized before the first lines are written. The destructor ends the logger
 * again.
 */
#include "app/game_log.h"

#include <chrono>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "core/logging/log_config.h"
#include "core/text/text.h"
#include "engine/device/crash_record.h"
#include "engine/runtime/current.h"
#include "engine/storage/folders.h"
#include "framework/log/qtr_logger.h"
#include "framework/web/game_version.h"

namespace Glintara {

using namespace std::chrono_literals;
using Qorvel::Core::QLogger::Config;
using Qorvel::Core::QLogger::EngineConsoleAppender;
using Qorvel::Core::QLogger::LogConfig;
using Qorvel::Core::QLogger::LogLevel;
using Qtr::Systems::Logging::QtrLogger;

GameLog::GameLog() {
  Config::RegisterAppender("console", std::make_shared<EngineConsoleAppender>());
  // One rule for all: its pattern fits every name, and "console" has to be the name registered
  // above.
  Config::SetCurrent(std::make_shared<Config>(std::vector{std::make_shared<const LogConfig>(
      true, LogLevel::Trace, ".*", std::set<std::string>{"console"})}));
  QtrLogger::Initialize({.Path = Engine::DataFolder(),
                         .LogPrefix = "qtrgl-",
                         .RotationThreshold = 3,
                         .MaxArchiveFiles = 100,
                         .AutoSaveInterval = 5s,
                         .EnableNativeLogs = true});
  QtrLogger::Info("Version: " + Qtr::Build::GameVersion().Version());
  // Null unless there is a crash to tell about.
  if (const Engine::CrashRecord* crash = Engine::current<const Engine::CrashRecord>) {
    QtrLogger::Error(Qorvel::Core::Format(
        "A crash has ended version {0} at {1}: {2}\n{3}", crash->version,
        Engine::TimeText(crash->time, "%Y-%m-%d %H:%M:%S"), crash->reason, crash->stack));
  }
}

GameLog::~GameLog() {
  QtrLogger::Terminate();
}

}  // namespace Glintara
