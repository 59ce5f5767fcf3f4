/*
 * Checks with the local consent service that asking ends with a yes, without a question on the
 * screen, and leaves its line in the log.
 */
#include "framework/adapters/app_tracking_transparency_system.h"

#include <gmock/gmock.h>

#include "engine/device/local_tracking_consent.h"

namespace Qtr::Att {
namespace {

using Systems::Logging::QtrLogger;

TEST(AppTrackingTransparencySystem, ConsentIsGivenWithoutAQuestion) {
  // The logger is shared by the program, so it is started before the system logs and ended after
  // its text has been read.
  QtrLogger::Initialize({});
  const auto service = std::make_shared<Engine::LocalTrackingConsent>();
  const AppTrackingTransparencySystem system(service);
  bool is_seen = false;
  const auto listening = system.Service().OnSeen([&] { is_seen = true; });
  // Takes the result without waiting, so the local service has to have finished its task by the
  // time it returns.
  EXPECT_TRUE(system.CheckAutorization().Result());
  EXPECT_FALSE(is_seen);
  EXPECT_EQ(service->Requests(), 1);
  // Compares just the end of the log, as what stands before the level isn't fixed here.
  EXPECT_TRUE(
      QtrLogger::ReadLogs()->ends_with("| DEBUG | [DefaultAttService]::CheckAuthorization\n"));
  QtrLogger::Terminate();
}

}  // namespace
}  // namespace Qtr::Att
