/*
 * Checks what reaches the crash-report service, using a local one that records what it is sent.
 * The first test follows a session from a call before `Init` to two reported errors. The second
 * writes to the console and counts the reports while a stepped clock stands in for real time.
 * `Reported` flattens the recorded errors to "name: message" for both.
 */
#include "framework/adapters/bug_snag_crash_reporter.h"

#include <gmock/gmock.h>
#include <stdexcept>

#include "engine/device/local_crash_reports.h"
#include "engine/runtime/current.h"
#include "framework/adapters/engine_version.h"

namespace Qtr::Monitoring::BugSnag {
namespace {

using namespace std::chrono_literals;
using Engine::Console;
using testing::Contains;
using testing::Pair;

class BugSnagCrashReporterTest : public testing::Test {
 protected:
  std::vector<std::string> Reported() const {
    std::vector<std::string> reported;
    for (const auto& error : service->Sent().errors) {
      reported.push_back(error.name + ": " + error.message);
    }
    return reported;
  }

  Engine::SteppedClock clock;
  // Declared before `service` and `reporter`, so the stepped clock is current while they are built
  // and until they are destroyed.
  const Engine::MakeCurrent<Engine::Clock> current_clock{clock};
  const std::shared_ptr<Engine::LocalCrashReports> service =
      std::make_shared<Engine::LocalCrashReports>();
  const Qorvel::Core::Platform::DeviceInfoBase device;
  BugSnagCrashReporter reporter{service};
};

TEST_F(BugSnagCrashReporterTest, SaysWhereSomethingWentWrong) {
  // Comes before `Init` and must be missing from the list at the end.
  reporter.Notify("too early");
  reporter.Init(
      {.ApiKey = "key", .Version = "1.4", .BuildNumber = "317", .IapEnvironment = "production"},
      device);
  // Must change nothing: the key stays "key" and the stage stays "production" despite `IsDebug`.
  reporter.Init({.ApiKey = "another key", .IsDebug = true}, device);
  reporter.SetUserData("12");
  // One more than the 100 breadcrumbs that are kept, so number 1 drops out and the front one is
  // "2".
  for (int i = 1; i <= 101; ++i) reporter.Trace("step", {{"number", std::to_string(i)}});
  reporter.LogException(std::out_of_range("tile 64"));
  reporter.Notify("no reward");

  const auto sent = service->Sent();
  EXPECT_EQ(sent.settings.api_key, "key");
  EXPECT_EQ(sent.settings.release_stage, "production");
  EXPECT_THAT(sent.settings.runtime, Contains(Pair("engine", Utils::EngineVersion())));
  EXPECT_THAT(sent.settings.metadata.at("Game"), Contains(Pair("BuildInfo.Id", "317")));
  EXPECT_THAT(sent.settings.metadata.at("DeviceInfo"),
              Contains(Pair("IsAdTrackingEnabled", "Unknown")));
  EXPECT_EQ(sent.user.id, "12");
  EXPECT_EQ(sent.breadcrumbs.size(), 100u);
  EXPECT_EQ(sent.breadcrumbs.front().second.at("number"), "2");
  EXPECT_THAT(Reported(), testing::ElementsAre("out_of_range: tile 64", "no reward: "));
}

TEST_F(BugSnagCrashReporterTest, ReportsWhatTheConsoleSays) {
  reporter.Init({.IsDebug = true}, device);
  // The warning is below the level that `IsDebug` sets. Of the three equal errors, at 0, 4 and 5
  // seconds, two are expected as reports, so one repeat is left out.
  Console::Warning("slow");
  Console::Error("no sound");
  clock.Advance(4s);
  Console::Error("no sound");
  clock.Advance(1s);
  Console::Error("no sound");
  EXPECT_THAT(Reported(), testing::ElementsAre("Console: no sound", "Console: no sound"));
  EXPECT_EQ(service->Sent().settings.release_stage, "development");
}

}  // namespace
}  // namespace Qtr::Monitoring::BugSnag
