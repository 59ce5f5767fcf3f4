/*
 * Starts a process that keeps writing to a store, kills it at a different moment in each round,
 * and opens the same file again in the test's own process to check that every guest's rows agree.
 * All rounds share one file, so guests pile up and each start builds on what the last kill left
 * behind.
 */
#include <csignal>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include "backend/servers/backend.h"
#include "core/json/json.h"
#include "engine/storage/temporary_folder.h"

namespace Glintara::Servers {
namespace {

using Qorvel::Core::JsonUtil::JsonObject;

/// Guests come one after another, and each buys a few boosters. Tells `listener` of each.
void Play(const std::filesystem::path& store, int listener) {
  Engine::SteppedClock clock;
  Engine::Random random(1);
  Backend backend(clock, random, {.Store = store});
  World& world = backend.Shared();
  for (;;) {
    backend.Answer({.method = "POST", .url = "/qis/v2/app/5000001/account/create", .body = "{}"});
    const int guest = *world.database.Get<int>("SELECT max(user_uid) FROM player");
    const std::string token = world.tokens.Give(TokenKind::Web, guest, world.Now());
    for (int i = 0; i < 3; ++i) {
      backend.Answer({.method = "POST",
                      .url = "/game/booster/buy-with-coin",
                      .headers = {{"Authorization", "Bearer " + token}},
                      .body = R"({"b":13,"a":1})"});
    }
    // One byte goes out per guest, after the purchases, so a reader knows that at least one guest
    // is complete. _exit skips the destructors copied from the test by fork, the temporary
    // folder's among them.
    if (write(listener, "x", 1) != 1) _exit(1);
  }
}

// Repeat it for other moments: --gtest_repeat=100
TEST(KilledBackend, StartsAgainWithWholeBookings) {
  const Engine::TemporaryFolder folder;
  const auto store = folder.Path() / "backend.sqlite";
  for (int i = 0; i < 12; ++i) {
    int pipe_ends[2];
    ASSERT_EQ(pipe(pipe_ends), 0);
    // No database is open here, because World below lives only to the end of its round; SQLite
    // connections must not be carried across a fork.
    const pid_t running = fork();
    if (running == 0) Play(store, pipe_ends[1]);
    close(pipe_ends[1]);  // so that the end of the other process ends the wait below
    // Rounds 0, 4 and 8 don't wait for a guest, so the kill after 0, 6.8 or 13.6 ms may hit the
    // opening of the store.
    const bool is_starting = i % 4 == 0;
    char news = 0;
    if (!is_starting) ASSERT_EQ(read(pipe_ends[0], &news, 1), 1);
    usleep(static_cast<useconds_t>(i * 1'700));
    kill(running, SIGKILL);
    // Waits until the process is really gone, and its file locks with it, before the store is
    // opened again.
    waitpid(running, nullptr, 0);
    close(pipe_ends[0]);

    Engine::SteppedClock clock;
    Engine::Random random(1);
    World world(clock, random, store);
    for (const Player& guest : world.database.Read<Player>("player WHERE user_uid >= 1000")) {
      const auto boosters = world.players.Boosters(guest.Id);
      ASSERT_EQ(boosters.size(), 1u);
      // A guest starts with 500 coins and 3 boosters and pays 30 for each more: after two
      // purchases that is 5 boosters and 440 coins. Coins taken without the booster would leave
      // 470 beside 3, and fail.
      EXPECT_EQ(guest.Coins, 500 - 30 * (boosters[0].Amount - 3));
      EXPECT_EQ(
          world.database.Get<int>("SELECT count(*) FROM install WHERE user_uid = ?", guest.Id), 1);
      EXPECT_EQ(
          world.database.Get<int>(
              "SELECT count(*) FROM token WHERE user_uid = ? AND kind = 'Identity'", guest.Id),
          1);
    }
  }
  Engine::SteppedClock clock;
  Engine::Random random(1);
  // Nine of the twelve rounds wait for a finished guest, so a smaller count means that the loop
  // above had too little to check.
  EXPECT_GT(World(clock, random, store).database.Get<int>("SELECT count(*) FROM player"), 4);
}

}  // namespace
}  // namespace Glintara::Servers
