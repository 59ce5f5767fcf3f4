/*
 * Checks which jobs a storage gives back after relaunches, use by several threads, damaged files,
 * a full disk, single failing operations and a killed process. Typically a test stores and removes
 * jobs through one storage, then opens another on the same folder and compares what it loads. For
 * failing operations, DamagedFiles and the DamagedFile streams it opens share one DamagedDisk,
 * whose countdown picks the operation that fails. The kill test runs the storage in a forked
 * child, which reports its steps through a pipe.
 */
#include "services/file_job_storage.h"

#include <algorithm>
#include <csignal>
#include <gmock/gmock.h>
#include <map>
#include <optional>
#include <set>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <utility>

#include "core/text/text.h"
#include "engine/runtime/workers.h"
#include "engine/storage/files.h"
#include "engine/storage/temporary_folder.h"
#include "testing/console_texts.h"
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
  /// Waits for the workers, which change the files.
  void FinishWork() {
    workers.reset();
    workers.emplace();
  }

  // Declared before the workers and so destroyed after them: no worker is left to change files
  // while the folder goes away.
  const Engine::TemporaryFolder folder;
  std::optional<Engine::Workers> workers{std::in_place};
};

TEST_F(FileJobStorageTest, KeepsJobsUntilTheyAreRemoved) {
  {
    FileJobStorage storage = Open();
    const int first = storage.Store("a,1");
    const int refused = storage.Store("b,1");
    const int third = storage.Store("c,1");
    storage.BeginBatch();
    FinishWork();
    // Stored after BeginBatch, so that the first Remove below takes jobs from both sides of it.
    const int fourth = storage.Store("d,1");
    storage.Store("e,1");
    // The first text has no comma before a kind, the second is more than one line. Neither is a
    // job, so neither gets a place.
    EXPECT_EQ(storage.Store("no job"), JobStorage::Nowhere);
    EXPECT_EQ(storage.Store("two,lines\n1"), JobStorage::Nowhere);
    storage.Remove({first, third, fourth});
    // Removing a place twice, or Nowhere, must leave the other jobs alone.
    storage.Remove({first, JobStorage::Nowhere});
    EXPECT_NE(refused, JobStorage::Nowhere);
  }
  EXPECT_THAT(Left(), ElementsAre("b,1", "e,1"));

  FileJobStorage storage = Open();
  const auto left = storage.Load();
  const int next = storage.Store("f,1");
  storage.Remove({left[0].Place, left[1].Place});
  // The storage is still open here, so its changes must reach the files without waiting for its
  // destructor.
  EXPECT_THAT(Left(), ElementsAre("f,1"));
  storage.Remove({next});
  EXPECT_THAT(Left(), IsEmpty());
}

TEST_F(FileJobStorageTest, IsForAnyThread) {
  constexpr int Jobs = 100;
  std::vector<std::string> kept;
  {
    FileJobStorage storage = Open();
    // Declared after the storage, so the threads are joined before it is destroyed.
    std::vector<std::jthread> threads;
    for (const char* name : {"a", "b", "c"}) {
      // Only the main thread touches this list. The odd numbers stay, 50 for each name and 150 in
      // all; the threads remove the even ones.
      for (int i = 1; i < Jobs; i += 2) kept.push_back(Core::Format("{0}{1},1", name, i));
      threads.emplace_back([&storage, name] {
        for (int i = 0; i < Jobs; ++i) {
          const int place = storage.Store(Core::Format("{0}{1},1", name, i));
          if (i % 2 == 0) storage.Remove({place});
          if (i % 10 == 0) storage.BeginBatch();
        }
      });
    }
  }
  FinishWork();
  EXPECT_THAT(Left(), testing::UnorderedElementsAreArray(kept));
}

TEST_F(FileJobStorageTest, ReadsWhatEarlierVersionsHaveLeftUpToTheFirstDamage) {
  Write("Job0.txt", "a,1\nb,1\nc\x01,1\nd,1\n");
  Write("Job1.txt", "e,1\nf,1\ncut of,f");
  Write("Other.txt", "g,1\n");
  Testing::ConsoleTexts console;
  // A control character ends the reading of its own file only: "d,1" is lost, but Job1.txt is
  // still read. "cut of,f" has a comma and a kind but no newline, so it doesn't count as a whole
  // job.
  EXPECT_THAT(Left(), ElementsAre("a,1", "b,1", "e,1", "f,1"));
  // From the \x01 byte to the end of the file there are 8 bytes: 4 up to its newline, and 4 for
  // "d,1" with its own.
  EXPECT_THAT(console, ElementsAre(testing::HasSubstr("Job0.txt is damaged. 8 bytes are lost.")));
  EXPECT_THAT(Left(3), ElementsAre("b,1", "e,1", "f,1"));
}

TEST_F(FileJobStorageTest, KeepsTheOrderOfManyLaunchesAndNoFileWithoutJobs) {
  std::vector<std::string> jobs;
  // Twelve files reach two-digit numbers, where sorting the names as text would put Job10.txt
  // before Job2.txt.
  for (int launch = 0; launch < 12; ++launch) {
    jobs.push_back(Core::Format("{0},1", launch));
    Write(Core::Format("Job{0}.txt", launch), jobs.back() + '\n');
  }
  Write("Job12.txt", "\x18,1\n");
  EXPECT_EQ(Left(), jobs);
  EXPECT_FALSE(fs::exists(folder.Path() / "jobs" / "Job12.txt"));
}

TEST_F(FileJobStorageTest, AFullDiskLosesOnlyWhatDoesNotFit) {
  FileJobStorage storage = Open();
  std::vector<std::string> lost;
  const auto listening =
      storage.OnInsufficientJobStorage([&](const std::string& job) { lost.push_back(job); });
  {
    // With its newline each job takes 8 bytes, so the first fits and both together, 16 bytes,
    // don't.
    const Testing::FullDisk full(10);
    EXPECT_NE(storage.Store("12345,1"), JobStorage::Nowhere);
    EXPECT_EQ(storage.Store("67890,1"), JobStorage::Nowhere);
  }
  EXPECT_THAT(lost, ElementsAre("67890,1"));
  // There is room again. Whatever the refused job may have left in the file must not spoil this
  // one.
  storage.Store("next,1");
  EXPECT_THAT(Left(), ElementsAre("12345,1", "next,1"));
}

/// Its operation number `failing` fails, as on a damaged disk.
struct DamagedDisk {
  std::error_code Try(auto operation) {
    // Counts down past zero, so just one operation fails, and it isn't carried out at all. With 2,
    // the first two run, the third fails and the later ones run again.
    return failing-- == 0 ? std::make_error_code(std::errc::io_error) : operation();
  }
  int failing;
};

class DamagedFile final : public Core::Util::IFileStreamWrapper {
 public:
  DamagedFile(std::unique_ptr<IFileStreamWrapper> file, DamagedDisk& disk)
      : _file(std::move(file)), _disk(disk) {}

  std::uint64_t Length() override { return _file->Length(); }
  std::error_code Append(std::string_view bytes) override {
    return _disk.Try([&] { return _file->Append(bytes); });
  }
  std::error_code Write(std::uint64_t place, std::string_view bytes) override {
    return _disk.Try([&] { return _file->Write(place, bytes); });
  }
  std::error_code Cut(std::uint64_t length) override {
    return _disk.Try([&] { return _file->Cut(length); });
  }
  std::error_code Flush() override {
    return _disk.Try([&] { return _file->Flush(); });
  }

 private:
  const std::unique_ptr<IFileStreamWrapper> _file;
  DamagedDisk& _disk;
};

class DamagedFiles final : public Core::Util::FileSystem {
 public:
  explicit DamagedFiles(DamagedDisk& disk) : _disk(disk) {}

  std::error_code CreateDirectory(const Path& path) override {
    return _disk.Try([&] { return FileSystem::CreateDirectory(path); });
  }
  std::unique_ptr<Core::Util::IFileStreamWrapper> FileStream(const Path& path,
                                                             Core::Util::FileMode mode,
                                                             std::error_code& error) override {
    std::unique_ptr<Core::Util::IFileStreamWrapper> file;
    // When the disk refuses, the lambda doesn't run and `file` stays null, so the caller gets null
    // together with the error.
    error = _disk.Try([&] {
      file = FileSystem::FileStream(path, mode, error);
      return error;
    });
    if (!file) return nullptr;
    return std::make_unique<DamagedFile>(std::move(file), _disk);
  }
  std::error_code Delete(const Path& path, bool recursive) override {
    return _disk.Try([&] { return FileSystem::Delete(path, recursive); });
  }

 private:
  DamagedDisk& _disk;
};

TEST_F(FileJobStorageTest, LosesNoOtherJobWhicheverWriteFails) {
  const std::set<std::string> all{"a,1", "b,1", "c,1", "d,1", "e,1"};
  // Each round fails an operation one later than the round before, in a folder of its own, until a
  // round has too few operations to reach the failing one.
  for (int failing = 0;; ++failing) {
    SCOPED_TRACE(failing);
    const fs::path path = folder.Path() / Core::ToText(failing);
    DamagedDisk disk{failing};
    std::set<std::string> kept;
    {
      FileJobStorage storage(path, "Job", 10'000, std::make_shared<DamagedFiles>(disk));
      std::map<std::string, int> places;
      const auto store = [&](const std::string& job) {
        places[job] = storage.Store(job);
        if (places[job] != JobStorage::Nowhere) kept.insert(job);
      };
      const auto remove = [&](const std::string& job, const std::string& other) {
        storage.Remove({places[job], places[other]});
        kept.erase(job);
        kept.erase(other);
      };
      store("a,1");
      store("b,1");
      store("c,1");
      storage.BeginBatch();
      FinishWork();
      store("d,1");
      remove("a,1", "c,1");
      remove("b,1", "d,1");
      store("e,1");
    }
    std::set<std::string> left;
    for (const auto& job : FileJobStorage(path, "Job", 10'000).Load()) left.insert(job.Text);
    // A failed removal may let a job come back, so `left` may hold more than `kept`, but nothing
    // that was never stored.
    EXPECT_TRUE(std::ranges::includes(left, kept));
    EXPECT_TRUE(std::ranges::includes(all, left));
    if (disk.failing >= 0) {  // this time, no operation has failed
      EXPECT_THAT(left, ElementsAre("e,1"));
      // Rounds 0 to 10 at least must have met their failure. Otherwise the operations would hardly
      // have gone through the damaged disk.
      EXPECT_GT(failing, 10);
      break;
    }
  }
}

/// Stores numbers and reports each one to `tell_to`: the number when it is stored, its negative
/// before it is removed, and 0 when all of those are removed. Every seventh number stays.
[[noreturn]] void StoreUntilKilled(FileJobStorage storage, int tell_to) {
  const auto tell = [tell_to](int number) {
    if (::write(tell_to, &number, sizeof number) < 0) std::abort();
  };
  std::vector<int> sent;
  for (int number = 1;; ++number) {
    const int place = storage.Store(Core::Format("{0},n", number));
    // Told only after Store has returned: from here on the job has to survive a kill.
    tell(number);
    if (number % 7 != 0) {
      sent.push_back(place);
      continue;
    }
    storage.BeginBatch();
    // Told before the removal starts, since a kill during Remove may leave these jobs either way.
    // At 7, the numbers 1 to 6 are announced and removed, and 7 stays.
    for (int removed = number - 6; removed < number; ++removed) tell(-removed);
    storage.Remove(std::exchange(sent, {}));
    tell(0);
  }
}

TEST_F(FileJobStorageTest, KeepsExactlyWhatIsNeededWheneverTheProgramIsKilled) {
  // A fork copies only the calling thread, so no worker may be running at that moment.
  workers.reset();
  for (int round = 0; round < 20; ++round) {
    SCOPED_TRACE(round);
    const fs::path path = folder.Path() / Core::ToText(round);
    int told[2];
    ASSERT_EQ(::pipe(told), 0);
    const pid_t program = ::fork();
    if (program == 0) StoreUntilKilled(FileJobStorage(path, "Job", 10'000), told[1]);
    ::close(told[1]);

    // The read below takes the first report, which is 1, out of the pipe. It also makes sure that
    // the child has begun to store.
    std::set<std::string> needed{"1,n"};
    std::set<std::string> being_removed;
    std::set<std::string> removed;
    int number;
    ASSERT_EQ(::read(told[0], &number, sizeof number), sizeof number);
    // Moves the kill to another moment in each round, from 0 to 323 microseconds after the first
    // report.
    std::this_thread::sleep_for(std::chrono::microseconds(17 * round));
    ::kill(program, SIGKILL);
    ::waitpid(program, nullptr, 0);
    // Reports written before the kill are still in the pipe. The loop ends once they are read,
    // because the child is dead and the parent has closed its own writing end.
    while (::read(told[0], &number, sizeof number) == sizeof number) {
      const std::string job = Core::Format("{0},n", std::abs(number));
      if (number > 0) needed.insert(job);
      // From here until the 0 arrives, the job belongs to neither `needed` nor `removed`, so both
      // outcomes pass.
      if (number < 0) being_removed.insert(needed.extract(job));
      if (number == 0) removed.merge(std::exchange(being_removed, {}));
    }
    ::close(told[0]);
    for (const auto& job : FileJobStorage(path, "Job", 10'000).Load()) {
      needed.erase(job.Text);
      EXPECT_FALSE(removed.contains(job.Text)) << job.Text;
    }
    ASSERT_THAT(needed, IsEmpty());
  }
}

}  // namespace
}  // namespace Qorvel::Qdk::Services::Common
