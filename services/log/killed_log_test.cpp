/*
 * Checks that log entries survive a process that is killed at an arbitrary moment. The parent
 * forks one game after another, and each logs rising numbers through a batched log until SIGKILL
 * ends it. All games use the same folder, so one can find what an earlier one left there. The
 * marks for each number lie in memory that the processes share, so the parent can still read them
 * after a kill. A last run in the parent gives the leftovers a chance to arrive before the marks
 * are compared.
 */
#include <array>
#include <csignal>
#include <new>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>
#include <vector>

#include "core/json/json.h"
#include "engine/runtime/workers.h"
#include "engine/storage/temporary_folder.h"
#include "services/file_job_storage.h"
#include "services/gzip.h"
#include "services/log/batched_log_service.h"
#include "services/log/log_service.h"
#include "services/services_fixture.h"

namespace Qorvel::Qdk::Services::Log {
namespace {

using Core::JsonUtil::JsonArray;
using Core::JsonUtil::JsonObject;
using Engine::HttpRequest;
using Engine::HttpResponse;
using Engine::Task;

constexpr int Kills = 200;
constexpr int MostEntriesOfAGame = 500;

/// What has happened to each entry. These records outlive the game.
struct Records {
  struct Record {
    bool is_accepted = false;  // by the game's log
    bool has_arrived = false;
    bool is_answered = false;  // and the game knows that it has arrived
  };

  // A number is an index into this array. A game takes at most 500 numbers, so 200 games stay
  // within these 100,000 places, and the last run takes none.
  std::array<Record, Kills * MostEntriesOfAGame> entries;
  int next = 0;
  /// These came again although the game knew that they had arrived.
  int repeated = 0;
};

/// A game in a process of its own, which logs numbers until it is killed.
class KilledLogTest : public ServicesFixture {
 protected:
  KilledLogTest() {
    // A shared mapping stays the same memory after a fork, whereas the ordinary members are
    // copied. What a game writes here therefore outlives it.
    void* const memory =
        mmap(nullptr, sizeof(Records), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    records = new (memory) Records;
  }
  ~KilledLogTest() override { munmap(records, sizeof(Records)); }

  Task<HttpResponse> Answer(const HttpRequest& request) override {
    const auto unzipped = Common::Gunzip(request.body, 1'000'000);
    // A body that cannot be unzipped is parsed as it stands.
    const auto body = Core::JsonUtil::Json::Deserialize(unzipped.value_or(request.body));
    std::string answers;
    for (const auto& entry : body.As<JsonObject>()->GetListOrThrow<JsonObject>("data")) {
      auto& record = records->entries.at(static_cast<std::size_t>(entry.GetInt("number")));
      record.has_arrived = true;
      // Adds 1 only if a finished flush has already marked this number as answered. An entry that
      // comes again because its game died before that is not counted.
      records->repeated += record.is_answered;
      arrived.push_back(&record);
      answers += (answers.empty() ? "" : ",") + std::string(R"({"status_code":0})");
    }
    return Task<HttpResponse>::Done({.status = 200, .body = R"({"data":[)" + answers + "]}"});
  }

  /// Logs `entries` numbers, some of them before anybody is signed in, and sends them now and then.
  void Play(int entries) {
    const Engine::Workers at_once(0);
    const auto storage = [this](const char* name) {
      return std::make_shared<Common::FileJobStorage>(folder.Path() / name, "LogCalls", 10'000);
    };
    const auto queue = storage("queuedCalls");
    const auto heart_beat = std::make_shared<Core::Util::ManualHeartBeat>();
    BatchedLogService log(std::make_shared<LogService>(client, phone, queue), heart_beat,
                          {.Entries = {.MaxBatchSize = 60}},
                          {.Log = storage("logCalls"), .Queue = queue});
    heart_beat->Pump();
    for (int i = 0; i < entries; ++i) {
      // Numbers logged at i = 0 to 14 come before the sign-in, and so does the flush at i = 9.
      if (i == 15) client->SetSession(Player(7));
      // The number is taken first and marked as accepted only after Log has returned. A kill in
      // between leaves a number that may be missing without failing the test.
      const int number = records->next++;
      log.Log(LogEntry{.Level = "info", .Entry = {{"number", number}}});
      records->entries.at(static_cast<std::size_t>(number)).is_accepted = true;
      if (i % 10 == 9) Flush(log);
    }
    // A run without entries never enters the loop, so it signs in here.
    client->SetSession(Player(7));
    Flush(log);
  }
  void Flush(BatchedLogService& log) {
    log.Flush();
    for (auto* record : std::exchange(arrived, {})) record->is_answered = true;
  }

  Records* records = nullptr;
  // Points into the shared records, but the list itself belongs to one process.
  std::vector<Records::Record*> arrived;
  const Engine::TemporaryFolder folder;
};

TEST_F(KilledLogTest, NoEntryIsLostAndNoneComesTwiceOver200Kills) {
  for (int kill_number = 0; kill_number < Kills; ++kill_number) {
    // After the game's first number the parent waits a little longer, and the wait differs from
    // kill to kill: 97 microseconds more each time, wrapped at 10,000. Kill 103 waits 9,991 and
    // kill 104 waits 88.
    const int first = records->next;
    const pid_t game = ::fork();
    if (game == 0) {
      // The pause after it keeps a game that has finished early from running on into the parent's
      // part of the test.
      Play(MostEntriesOfAGame);
      ::pause();  // on a busy machine, the end may come late
    }
    while (records->next == first && ::waitpid(game, nullptr, WNOHANG) == 0) ::usleep(10);
    ::usleep(static_cast<useconds_t>(97 * kill_number % 10'000));
    ::kill(game, SIGKILL);
    ::waitpid(game, nullptr, 0);
  }
  Play(0);

  for (int number = 0; number < records->next; ++number) {
    const auto& entry = records->entries.at(static_cast<std::size_t>(number));
    ASSERT_TRUE(entry.has_arrived || !entry.is_accepted) << number;
  }
  EXPECT_EQ(records->repeated, 0);
  // More numbers than games means that some games got beyond their first entry.
  EXPECT_GT(records->next, Kills);
}

}  // namespace
}  // namespace Qorvel::Qdk::Services::Log
