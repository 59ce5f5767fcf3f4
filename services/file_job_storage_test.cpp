#include "services/file_job_storage.h"

#include <algorithm>
#include <csignal>
#include <gmock/gmock.h>
#include <optional>
#include <set>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

#include "core/text/text.h"
#include "engine/runtime/workers.h"
#include "engine/storage/files.h"
#include "engine/storage/temporary_folder.h"
#include "testing/full_disk.h"

namespace Qorvel::Qdk::Services::Common {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::IsEmpty;

class FileJobStorageTest : public testing::Test {
 protected:
  FileJobStorage Open(std::size_t most_jobs = 10'000) const {
    return {folder.Path() / "jobs", "Job", most_jobs};
  }
  /// What the next launch finds.
  std::vector<std::string> Left(std::size_t most_jobs = 10'000) const {
    std::vector<std::string> texts;
    for (auto& job : Open(most_jobs).Load()) texts.push_back(std::move(job.Text));
    return texts;
  }
  void Write(const std::string& file, std::string_view text) const {
    fs::create_directories(folder.Path() / "jobs");
    ASSERT_FALSE(Engine::ReplaceFile(folder.Path() / "jobs" / file, text));
  }
  /// Files are changed by workers.
  void FinishWork() {
    workers.reset();
    workers.emplace();
  }

  const Engine::TemporaryFolder folder;
  std::optional<Engine::Workers> workers{std::in_place};
};

TEST_F(FileJobStorageTest, KeepsJobsUntilTheyAreRemoved) {
  {
    FileJobStorage storage = Open();
    const int first = storage.Store("a,1");
    storage.BeginBatch();
    FinishWork();
    const int second = storage.Store("b,1");
    storage.Store("c,1");
    EXPECT_NE(first, second);
    storage.Remove(first);
    storage.Remove(second);
    EXPECT_EQ(storage.Store("no job"), JobStorage::Nowhere);
  }
  // "b" has been sent, but its file is still needed.
  EXPECT_THAT(Left(), ElementsAre("b,1", "c,1"));

  FileJobStorage storage = Open();
  const auto left = storage.Load();
  const int next = storage.Store("d,1");
  for (const auto& job : left) storage.Remove(job.Place);
  EXPECT_THAT(Left(), ElementsAre("d,1"));
  storage.Remove(next);
  EXPECT_THAT(Left(), IsEmpty());
}

TEST_F(FileJobStorageTest, ReadsWhatEarlierVersionsHaveLeftUpToTheFirstDamage) {
  Write("Job0.txt", "a,1\nb,1\nc\x01,1\nd,1\n");
  Write("Job1.txt", "e,1\nf,1\ncut of,f");
  Write("Other.txt", "g,1\n");
  EXPECT_THAT(Left(), ElementsAre("a,1", "b,1", "e,1", "f,1"));
  EXPECT_THAT(Left(3), ElementsAre("b,1", "e,1", "f,1"));
}

TEST_F(FileJobStorageTest, AFullDiskLosesOnlyWhatDoesNotFit) {
  FileJobStorage storage = Open();
  {
    const Testing::FullDisk full(10);
    EXPECT_NE(storage.Store("12345,1"), JobStorage::Nowhere);
    EXPECT_EQ(storage.Store("67890,1"), JobStorage::Nowhere);
  }
  storage.Store("next,1");
  EXPECT_THAT(Left(), ElementsAre("12345,1", "next,1"));
}

/// Stores numbers and tells each of them when it is stored, and again before it is removed.
[[noreturn]] void StoreUntilKilled(FileJobStorage storage, int tell) {
  std::vector<std::pair<int, int>> waiting;
  for (int number = 1;; ++number) {
    waiting.emplace_back(number, storage.Store(Core::Format("{0},n", number)));
    if (::write(tell, &number, sizeof number) < 0) std::abort();
    if (number % 7 != 0) continue;
    storage.BeginBatch();
    for (const auto& [sent, place] : waiting) {
      const int removed = -sent;
      if (::write(tell, &removed, sizeof removed) < 0) std::abort();
      storage.Remove(place);
    }
    waiting.clear();
  }
}

TEST_F(FileJobStorageTest, LosesNothingWheneverTheProgramIsKilled) {
  workers.reset();
  for (int round = 0; round < 20; ++round) {
    const fs::path path = folder.Path() / Core::ToText(round);
    int told[2];
    ASSERT_EQ(::pipe(told), 0);
    const pid_t program = ::fork();
    if (program == 0) StoreUntilKilled(FileJobStorage(path, "Job", 10'000), told[1]);
    ::close(told[1]);

    std::set<std::string> expected{"1,n"};
    int number;
    ASSERT_EQ(::read(told[0], &number, sizeof number), sizeof number);
    std::this_thread::sleep_for(std::chrono::microseconds(17 * round));
    ::kill(program, SIGKILL);
    ::waitpid(program, nullptr, 0);
    while (::read(told[0], &number, sizeof number) == sizeof number) {
      const std::string job = Core::Format("{0},n", std::abs(number));
      number > 0 ? static_cast<void>(expected.insert(job)) : static_cast<void>(expected.erase(job));
    }
    ::close(told[0]);
    for (const auto& job : FileJobStorage(path, "Job", 10'000).Load()) expected.erase(job.Text);
    ASSERT_THAT(expected, IsEmpty()) << "round " << round;
  }
}

}  // namespace
}  // namespace Qorvel::Qdk::Services::Common
