/*
 * Lets a child process crash for real and checks that its record can be read back, once and no
 * more.
 */
#include "engine/device/crash_record.h"

#include <chrono>
#include <csignal>
#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/storage/temporary_folder.h"

namespace Engine {
namespace {

using testing::HasSubstr;

TEST(CrashRecordTest, TellsTheNextStartHowTheLastRunEnded) {
  const TemporaryFolder folder;
  const auto file = folder.Path() / "crash";
  EXPECT_FALSE(TakeCrashRecord(file));
  const pid_t program = fork();
  if (program == 0) {
    RecordCrashes(file, "1.2.3");
    raise(SIGSEGV);
    // Reached only if the signal doesn't end the child; this ordinary end then fails the check of
    // WIFSIGNALED.
    _exit(0);
  }
  int end = 0;
  // The child writes its record while it dies, so reading has to wait for its end.
  waitpid(program, &end, 0);
  EXPECT_TRUE(WIFSIGNALED(end));

  const auto record = TakeCrashRecord(file);
  ASSERT_TRUE(record);
  EXPECT_EQ(record->reason, "Segmentation fault");
  EXPECT_EQ(record->version, "1.2.3");
  EXPECT_LT(std::chrono::abs(Clock::Current().UtcNow() - record->time), std::chrono::minutes(10));
  EXPECT_THAT(record->stack, HasSubstr("engine_device_test+0x"));
  EXPECT_FALSE(TakeCrashRecord(file)) << "it is told once";
}

}  // namespace
}  // namespace Engine
