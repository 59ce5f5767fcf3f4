/*
 * Drives the game's log through its static functions and compares what `ReadLogs` returns, with
 * files in a temporary folder or with lines in memory. The fixture makes a stepped clock the
 * current one, so timestamps are exact and the timer moves when a test advances it. The log is
 * shared by the whole process, so a test has to end it, or the next `Initialize` would continue
 * the old logger with its old config. The two tests with real threads don't use the fixture and
 * end the log themselves.
 */
#include "framework/log/qtr_logger.h"

#include <gmock/gmock.h>
#include <map>
#include <sstream>
#include <stdexcept>
#include <thread>

#include "engine/runtime/console.h"
#include "engine/runtime/current.h"
#include "engine/storage/temporary_folder.h"
#include "framework/log/colorize.h"
#include "testing/console_texts.h"
#include "testing/full_disk.h"

namespace Qtr::Systems::Logging {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

class QtrLoggerTest : public testing::Test {
 protected:
  // This body runs before the members are destroyed, so the last lines are written while the
  // folder and the clock still exist.
  ~QtrLoggerTest() override { QtrLogger::Terminate(); }

  const Engine::TemporaryFolder folder;
  // Midnight plus 42 ms, which appears as "20260331 00:00:00.042" in the expected lines.
  Engine::SteppedClock clock{std::chrono::sys_days{std::chrono::March / 31 / 2026} + 42ms};
  const Engine::MakeCurrent<Engine::Clock> current_clock{clock};
};

TEST_F(QtrLoggerTest, WritesTenLinesAtOnceAndFewerFromTimeToTime) {
  QtrLogger::Initialize({.Path = folder.Path(), .AutoSaveInterval = 5s});
  // Runs what is due already: the launch line is written without waiting for the interval.
  clock.Advance(0s);
  std::string written = "20260331 00:00:00.042 | INFO | ********* APP LAUNCH *********\n\n";
  EXPECT_EQ(QtrLogger::ReadLogs(), written);

  // With the launch line written, these nine stay below the default `MaxEntryCount` of 10, and
  // `ReadLogs` doesn't show them yet. The warning is the tenth and brings all of them out as one
  // block, which ends with an empty line.
  for (int i = 1; i < 10; ++i) QtrLogger::Debug("line");
  EXPECT_EQ(QtrLogger::ReadLogs(), written);
  QtrLogger::Warn("tenth");
  for (int i = 1; i < 10; ++i) written += "20260331 00:00:00.042 | DEBUG | line\n";
  written += "20260331 00:00:00.042 | WARN | tenth\n\n";
  EXPECT_EQ(QtrLogger::ReadLogs(), written);

  QtrLogger::Error("eleventh");
  // One millisecond short of the interval of 5 s. The line that is written then still has the time
  // at which it was logged.
  clock.Advance(4999ms);
  EXPECT_EQ(QtrLogger::ReadLogs(), written);
  clock.Advance(1ms);
  EXPECT_EQ(QtrLogger::ReadLogs(), written + "20260331 00:00:00.042 | ERROR | eleventh\n\n");
}

TEST_F(QtrLoggerTest, TheLastLinesAreWrittenAtTheEnd) {
  QtrLogger::Initialize({.Path = folder.Path()});
  const auto appender = QtrLogger::GetQLoggerAppender(LogLevel::Info);
  QtrLogger::Info("last");
  QtrLogger::Terminate();
  QtrLogger::Info("too late");
  const Testing::ConsoleTexts console;
  // One level below the appender's and one above it: without a logger, both go to the console.
  for (const LogLevel level : {LogLevel::Debug, LogLevel::Error}) {
    appender->WriteMessage({.Level = level, .Message = "too late, too"});
  }
  EXPECT_THAT(console, ElementsAre(HasSubstr("DEBUG"), HasSubstr("ERROR")));
  EXPECT_EQ(QtrLogger::ReadLogs(), std::nullopt);

  clock.Advance(1ms);
  // A new logger in the same folder also returns what the previous one wrote.
  QtrLogger::Initialize({.Path = folder.Path()});
  EXPECT_THAT(QtrLogger::ReadLogs().value(),
              AllOf(HasSubstr("| last\n\n"), Not(HasSubstr("late"))));
}

TEST_F(QtrLoggerTest, TakesInWhatGoesWrongButNotItsOwnTrouble) {
  QtrLogger::Initialize({.Path = folder.Path(), .AutoSaveInterval = 0s, .EnableNativeLogs = true});
  int messages = 0;
  const auto console = Engine::Console::Listen([&](const Engine::ConsoleMessage&) { ++messages; });
  Engine::Console::Report({Engine::MessageKind::Error, "no such sound", "Play\nmain"});
  // The report was heard once, so logging it didn't show it on the console again.
  EXPECT_EQ(messages, 1);
  Engine::Console::Exception(std::make_exception_ptr(std::runtime_error("no such scene")));
  Engine::Console::Warning("low memory");
  Engine::Console::Assertion("assertion");
  EXPECT_THAT(QtrLogger::ReadLogs().value(),
              AllOf(HasSubstr("| ERROR | no such sound\nPlay\nmain\n\n"),
                    HasSubstr("| ERROR | no such scene\n"), Not(HasSubstr("low memory")),
                    Not(HasSubstr("assertion"))));

  int troubles = 0;
  // Runs on the thread that reports the trouble, while the logger is still busy with its own line.
  // Logging from here must not cause a second error, and reading the log must not block;
  // `troubles` counts the errors during which a log could be read.
  const auto listening = Engine::Console::Listen([&](const Engine::ConsoleMessage& message) {
    QtrLogger::Info("Heard of " + message.text);
    troubles += message.kind == Engine::MessageKind::Error && QtrLogger::ReadLogs();
  });
  const Testing::FullDisk full(0);
  QtrLogger::Info("no room");
  EXPECT_EQ(troubles, 1);

  // Ends the log from inside one of its own calls. `QtrLogger::Log` holds a shared pointer to the
  // logger, which keeps it alive until that call returns.
  const auto ending =
      Engine::Console::Listen([](const Engine::ConsoleMessage&) { QtrLogger::Terminate(); });
  QtrLogger::Info("still no room");
  EXPECT_FALSE(QtrLogger::ReadLogs());
}

TEST_F(QtrLoggerTest, KeepsDebugLinesOutOfProduction) {
  QtrLogger::Initialize({.IsProductionMode = true, .SkipDebugLogsInProduction = true});
  std::string heard;
  // Subscribed after the launch line, so `heard` lacks that line and the comparison below has to
  // add it.
  const auto listening =
      QtrLogger::Subscribe([&](LogLevel, const std::string& line) { heard += line + '\n'; });
  QtrLogger::Debug("detail");
  QtrLogger::Info("news");
  EXPECT_EQ(heard, "20260331 00:00:00.042 | INFO | news\n");
  EXPECT_TRUE(QtrLogger::ReadLogs()->ends_with("LAUNCH *********\n" + heard));
}

TEST_F(QtrLoggerTest, TakesLinesOfNamedLoggersFromALevelOn) {
  QtrLogger::Initialize({});
  const auto appender = QtrLogger::GetQLoggerAppender(LogLevel::Warn);
  LogMessage message{
      .Level = LogLevel::Info, .Name = "Net", .Message = "slow", .TimeOccurred = clock.UtcNow()};
  appender->WriteMessage(message);
  // The same message is now above the appender's level of `Warn`. The first one, at `Info`, went
  // to the console alone and is missing from the log.
  message.Level = LogLevel::Error;
  message.Exception = std::make_exception_ptr(std::runtime_error("reset"));
  appender->WriteMessage(message);
  EXPECT_TRUE(QtrLogger::ReadLogs()->ends_with(
      "LAUNCH *********\n20260331 00:00:00.042 | ERROR | [Net]: slow - with exception: reset\n"));
}

TEST_F(QtrLoggerTest, PartsOfLinesCanHaveAColor) {
  QtrLogger::Initialize({});
  // `%` binds more tightly than `+`, so the color applies to "lost" and not to "Server ".
  QtrLogger::Info("Server " + "lost" % Colorize::Orange);
  EXPECT_TRUE(QtrLogger::ReadLogs()->ends_with("| Server <color=#FFA500>lost</color>\n"));
}

TEST_F(QtrLoggerTest, ReportsBeginWithWhatSupportHasToKnow) {
  QtrLogger::Initialize({});
  EXPECT_EQ(QtrLogger::GenerateLogsData({.UserMessage = "Help!",
                                         .BuildVersion = "1.4",
                                         .BuildNumber = "317",
                                         .DeviceName = "Ann's",
                                         .DeviceManufacturer = "Maker",
                                         .DeviceModel = "M1",
                                         .OsVersion = "14"}),
            "\n\nDevice Name: Ann's - Maker - M1\nSystem Version: 14\nApp Version: v1.4(317)\n"
            "Help!\n\n\n" +
                QtrLogger::ReadLogs().value());
}

/// Every thread's lines are there, whole and in their order, though files rotate and the disk is
/// full at times.
TEST(FileLogger, ManyThreadsLogAtOnce) {
  // 8 threads with 500 lines give 4000 lines of up to 37 characters, about 148,000 bytes. Files of
  // 4096 bytes thus rotate some 36 times, well within the 10,000 archives and the default total
  // size, so no line should be deleted.
  constexpr int Threads = 8;
  constexpr int Lines = 500;
  const Engine::TemporaryFolder folder;
  QtrLogger::Initialize({.Path = folder.Path(),
                         .RotationThreshold = 3,
                         .MaxFileSize = 4096,
                         .MaxArchiveFiles = 10000,
                         .AutoSaveInterval = 1ms});
  {
    std::vector<std::jthread> threads;
    for (int thread = 0; thread < Threads; ++thread) {
      threads.emplace_back([thread] {
        for (int line = 0; line < Lines; ++line) {
          QtrLogger::Info(std::to_string(thread) + ' ' + std::to_string(line));
        }
      });
    }
    // The disk is full for about a millisecond at a time, twenty times over, while the threads
    // log.
    for (int i = 0; i < 20; ++i) {
      const Testing::FullDisk full(1000);
      std::this_thread::sleep_for(1ms);
    }
  }
  // The threads were joined at the end of the block above, so no line can come after this.
  QtrLogger::Terminate();
  QtrLogger::Initialize({.Path = folder.Path(), .MaxArchiveFiles = 10000});
  std::istringstream logs(QtrLogger::ReadLogs().value());
  QtrLogger::Terminate();

  std::map<int, int> next;
  for (std::string line; std::getline(logs, line);) {
    // Skips the empty lines that end written blocks, and the launch lines of both loggers.
    if (line.empty() || line.ends_with("LAUNCH *********")) continue;
    int thread = -1;
    int number = -1;
    // Fields with `*` are read but not counted, so a whole line gives 2: the thread and the
    // number.
    ASSERT_EQ(
        std::sscanf(line.c_str(), "%*8d %*2d:%*2d:%*2d.%*3d | INFO | %d %d", &thread, &number), 2)
        << line;
    // A new key starts at 0, so each thread's numbers have to be 0, 1, 2 and so on. A lost,
    // doubled or swapped line breaks the sequence.
    ASSERT_EQ(number, next[thread]++) << line;
  }
  // Finds lines missing at a thread's end, which leave no gap in the sequence.
  for (int thread = 0; thread < Threads; ++thread) EXPECT_EQ(next[thread], Lines);
}

// Four threads report errors while the log starts and ends 300 times, so that reports can meet a
// logger at any stage of its life.
TEST(FileLogger, CanEndWhileOthersReportTrouble) {
  const Engine::TemporaryFolder folder;
  std::vector<std::jthread> others;
  for (int i = 0; i < 4; ++i) {
    others.emplace_back([](const std::stop_token& stop) {
      while (!stop.stop_requested()) {
        Engine::Console::Report({Engine::MessageKind::Error, "trouble", {}});
        std::this_thread::sleep_for(1us);
      }
    });
  }
  for (int i = 0; i < 300; ++i) {
    QtrLogger::Initialize({.Path = folder.Path(), .EnableNativeLogs = true});
    // Logs again from within a logging call, which would go on without end if a busy thread's
    // lines were taken. The handle is also released after the log has ended.
    const auto listening =
        QtrLogger::Subscribe([](LogLevel, const std::string& line) { QtrLogger::Info(line); });
    QtrLogger::Terminate();
  }
}

}  // namespace
}  // namespace Qtr::Systems::Logging
