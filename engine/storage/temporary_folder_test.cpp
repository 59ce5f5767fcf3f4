/*
 * Plays a killed program with a forked child that leaves without running destructors, then checks
 * that the next data folder removes what it left but spares a folder still in use.
 */
#include "engine/storage/temporary_folder.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/storage/files.h"

namespace Engine {
namespace {

TEST(TemporaryFolder, IsDeletedByTheNextRunWhenItsProgramWasKilled) {
  const TemporaryFolder used;
  const std::filesystem::path note = used.Path() / "name";
  const pid_t killed = ::fork();
  if (killed == 0) {
    // `_exit` skips this destructor, so the folder stays behind while its lock ends with the
    // child.
    const TemporaryFolder left;
    ::_exit(ReplaceFile(note, left.Path().string()) ? 1 : 0);
  }
  ::waitpid(killed, nullptr, 0);
  std::error_code error;
  const std::string left = ReadFile(note, error);
  // Without a path from the child, the check for a deleted folder would pass for nothing.
  ASSERT_FALSE(left.empty());

  const TemporaryDataFolder next;
  EXPECT_FALSE(std::filesystem::exists(left));
  EXPECT_TRUE(std::filesystem::exists(note));
}

}  // namespace
}  // namespace Engine
