/*
 * Tries the file functions on real files in temporary folders, with writers that are killed,
 * compete or run out of room, and then the lookup of folders and text resources. An error code
 * converts to true when it holds an error, so ASSERT_FALSE around a write means that it succeeded.
 */
#include "engine/storage/files.h"

#include <csignal>
#include <gtest/gtest.h>
#include <string>
#include <sys/stat.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <vector>

#include "engine/storage/folders.h"
#include "engine/storage/text_resource.h"
#include "testing/full_disk.h"
#include "testing/temporary_assets.h"

namespace Engine {
namespace {

namespace fs = std::filesystem;

TEST(Files, AFileIsReplacedAsAWholeAndStaysPrivate) {
  const TemporaryFolder folder;
  const fs::path path = folder.Path() / "values";
  // Larger than the 16384 bytes that ReadFile takes at once, so the parts must be joined. The
  // zeros would cut the text short if it were handled as a C string.
  const std::string bytes(100'000, '\0');
  ASSERT_FALSE(ReplaceFile(path, "first"));
  ASSERT_FALSE(ReplaceFile(path, bytes));

  std::error_code error;
  EXPECT_EQ(ReadFile(path, error), bytes);
  EXPECT_FALSE(error);
  EXPECT_EQ(fs::status(path).permissions(), fs::perms::owner_read | fs::perms::owner_write);
}

TEST(Files, AKilledProgramLeavesAWholeFile) {
  const TemporaryFolder folder;
  const fs::path path = folder.Path() / "values";
  for (int round = 0; round < 20; ++round) {
    ASSERT_FALSE(ReplaceFile(path, "start"));
    const pid_t writer = ::fork();
    if (writer == 0) {
      // The child writes without end until it is killed. If a write fails it leaves with _exit,
      // which runs none of the exit handlers it shares with the test program.
      for (char letter = 'a';; letter = letter == 'a' ? 'b' : 'a') {
        if (ReplaceFile(path, std::string(300'000, letter))) ::_exit(1);
      }
    }
    // Waits for the child's first replacement, then for 0 to 1900 microseconds depending on the
    // round, so that the kill strikes at different moments of a write.
    std::error_code error;
    while (ReadFile(path, error) == "start") ::usleep(100);
    ::usleep(static_cast<useconds_t>(100 * round));
    ::kill(writer, SIGKILL);
    ::waitpid(writer, nullptr, 0);
    const std::string bytes = ReadFile(path, error);
    // Either letter will do, but a mixture or a shorter text means that a half-written file was
    // seen. On an empty file at(0) throws, which fails the test, too.
    ASSERT_EQ(bytes, std::string(300'000, bytes.at(0)));
  }
  // A killed writer may have left its ".new" file. This call takes it over and renames it, so one
  // entry remains.
  ASSERT_FALSE(ReplaceFile(path, "end"));
  EXPECT_EQ(std::distance(fs::directory_iterator(folder.Path()), {}), 1);
}

TEST(Files, SeveralThreadsMayReplaceTheSameFile) {
  const TemporaryFolder folder;
  const fs::path path = folder.Path() / "values";
  std::vector<std::jthread> threads;
  for (const char letter : {'a', 'b', 'c'}) {
    threads.emplace_back([&, letter] {
      for (int i = 0; i < 5; ++i) EXPECT_FALSE(ReplaceFile(path, std::string(100'000, letter)));
    });
  }
  // Destroying a jthread joins it, so the writers have finished before the file is read.
  threads.clear();
  std::error_code error;
  const std::string bytes = ReadFile(path, error);
  EXPECT_EQ(bytes, std::string(100'000, bytes.at(0)));
}

TEST(Files, AFailedWriteLeavesTheOldFileAndNoRemains) {
  const TemporaryFolder folder;
  EXPECT_TRUE(ReplaceFile(folder.Path() / "missing" / "file", "x"));

  const fs::path taken = folder.Path() / "taken";
  // A file can't be renamed over a folder, so the call fails after the new bytes were written. The
  // single entry left shows that they were removed.
  fs::create_directories(taken / "inside");
  EXPECT_TRUE(ReplaceFile(taken, "x"));
  EXPECT_EQ(std::distance(fs::directory_iterator(folder.Path()), {}), 1);
}

TEST(Files, AFullDiskLeavesAnAppendedFileAsItWas) {
  const TemporaryFolder folder;
  const fs::path path = folder.Path() / "log";
  std::error_code error;
  ASSERT_FALSE(AppendToFile(path, "one, two"));
  ASSERT_FALSE(AppendToFile(path, "three", "two"));
  {
    // "one, " with the 13 new bytes makes 18, over the limit of 12, and "three" must come back.
    // Two more bytes after "one, three" make exactly 12 and fit.
    const Testing::FullDisk full(12);
    EXPECT_EQ(AppendToFile(path, "3, four, five", "three"), std::errc::file_too_large);
    EXPECT_EQ(ReadFile(path, error), "one, three");
    EXPECT_FALSE(AppendToFile(path, "!!"));
  }
  EXPECT_EQ(ReadFile(path, error), "one, three!!");
  EXPECT_EQ(fs::status(path).permissions(), fs::perms::owner_read | fs::perms::owner_write);
}

TEST(Files, ReadingSaysWhyItFailed) {
  const TemporaryFolder folder;
  std::error_code error;
  ReadFile(folder.Path() / "missing", error);
  EXPECT_EQ(error, std::errc::no_such_file_or_directory);
  // A folder can be opened for reading, but reading from it fails, so this reaches the error after
  // the open.
  ReadFile(folder.Path(), error);
  EXPECT_EQ(error, std::errc::is_a_directory);
}

TEST(Folders, DataIsKeptPerUserAndClosedToOthers) {
  const TemporaryFolder home;
  const char* before = std::getenv("XDG_DATA_HOME");
  // Copied, because setenv may change or release the text that getenv pointed to.
  const std::string old = before ? before : "";
  ::setenv("XDG_DATA_HOME", home.Path().c_str(), 1);
  // Forgets the folder found earlier, so that DataFolder looks at the variable again. The second
  // call does the same for the tests that follow.
  SetDataFolder({});
  EXPECT_EQ(DataFolder(), home.Path() / "glintara");
  EXPECT_EQ(fs::status(DataFolder()).permissions(), fs::perms::owner_all);
  SetDataFolder({});
  before ? ::setenv("XDG_DATA_HOME", old.c_str(), 1) : ::unsetenv("XDG_DATA_HOME");
}

TEST(Folders, TextResourcesAreFoundByNameFromABuiltProgram) {
  const auto text = TextResource("BuildConfig");
  ASSERT_TRUE(text);
  EXPECT_NE(text->find("\"Android\""), std::string::npos);
  EXPECT_FALSE(TextResource("BuildConf"));

  const Testing::TemporaryAssets assets;
  assets.Write("resources/shop/prices.json", "{}");
  EXPECT_EQ(TextResource("shop/prices"), "{}");
}

}  // namespace
}  // namespace Engine
