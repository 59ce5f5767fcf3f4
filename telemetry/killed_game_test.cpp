/*
 * Checks that no logged number is lost when a game is killed at an arbitrary moment. In each round
 * a forked child logs numbers and reports them through a pipe, positive when logged and negative
 * when arrived. A final launch in the parent then delivers what the children left behind.
 */
#include <csignal>
#include <set>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

#include "telemetry/track_fixture.h"

namespace Qorvel::Qdk::Services::Track {
namespace {

using namespace std::chrono_literals;

constexpr int Rounds = 10;
// The last round counts from 9'000'001 and kills itself at 9'000'050.
constexpr int LastGame = (Rounds - 1) * 1'000'000;

/// A game that counts up, and says when each number is logged and when it has arrived.
class KilledGameTest : public TrackFixture {
 protected:
  [[noreturn]] void Play(int from) {
    Launch();
    SignIn();
    for (int number = from;; ++number) {
      // Logs before telling, so that the parent never expects a number that wasn't logged yet.
      Count(number, number + 1);
      Tell(number);
      if (number % 100 == 0) Run(6s);
      if (number == LastGame + 50) ::raise(SIGKILL);  // while there is surely something to lose
    }
  }

  void Receive(const JsonObject& event) override {
    if (event.GetString("counter") != "c") return;
    _arrived ? static_cast<void>(_arrived->insert(event.GetInt("value")))
             : Tell(-event.GetInt("value"));
  }

  void Tell(int number) const {
    if (::write(_told[1], &number, sizeof number) < 0) std::abort();
  }

  std::set<int>* _arrived = nullptr;
  int _told[2]{};
};

TEST_F(KilledGameTest, NothingIsLostWheneverThatHappens) {
  std::set<int> logged;
  std::set<int> arrived;
  for (int round = 0; round < Rounds; ++round) {
    ASSERT_EQ(::pipe(_told), 0);
    // A forked child gets only the thread that called `fork`, so workers mustn't be running here.
    workers.reset();
    const pid_t game = ::fork();
    if (game == 0) Play(1 + round * 1'000'000);
    ::close(_told[1]);
    int number;
    // Waits for the first number, so that each round has logged something before the kill.
    ASSERT_EQ(::read(_told[0], &number, sizeof number), sizeof number);
    logged.insert(number);
    if (round < Rounds - 1) {  // the last one ends by itself
      // Grows from 0 to 7'976 microseconds, so that the kill hits different moments.
      std::this_thread::sleep_for(std::chrono::microseconds(997 * round));
      ::kill(game, SIGKILL);
    }
    ::waitpid(game, nullptr, 0);
    // Ends when the pipe has no writer left: the parent closed its end above, and the child's went
    // with it.
    while (::read(_told[0], &number, sizeof number) == sizeof number) {
      number > 0 ? logged.insert(number) : arrived.insert(-number);
    }
    ::close(_told[0]);
  }
  EXPECT_GT(logged.size(), 2 * Rounds);
  EXPECT_LT(arrived.size(), logged.size());

  // From here on `Receive` runs in this process, and fills the set instead of the pipe.
  _arrived = &arrived;
  Launch();
  SignIn();
  Run(60s);
  std::vector<int> lost;
  std::ranges::set_difference(logged, arrived, std::back_inserter(lost));
  EXPECT_THAT(lost, testing::IsEmpty());
}

}  // namespace
}  // namespace Qorvel::Qdk::Services::Track
