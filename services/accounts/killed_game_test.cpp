/*
 * Runs sign-in work in a forked process, kills that process after a growing share of the time the
 * work normally takes, and checks from the parent what the next start finds. Only the files in the
 * folder and the identity world in shared memory outlive the kill; the child's objects are lost
 * with it. KillDuring resets both, signs a guest in, lets RunGame do the work and then calls the
 * check of the test.
 */
#include <csignal>
#include <fstream>
#include <new>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include "services/accounts/sign_in_fixture.h"

namespace Qorvel::Authentication {
namespace {

using Qdk::Services::Identity::AuthenticationMethod;
using Qdk::Services::Identity::LoginCredentials;
using testing::AnyOf;

/// The game in a process of its own, which gets killed while it does something. The identity
/// service lives on.
class KilledGameTest : public SignInFixture {
 protected:
  // KillDuring adds Mira to the fresh world before the guest signs in, so she has the first number
  // and the guest the next one.
  static constexpr int Guest = IdentityWorld::FirstPlayer + 1;
  static constexpr int Mira = IdentityWorld::FirstPlayer;
  using Play = std::function<void(Game& game)>;

  KilledGameTest() {
    // MAP_SHARED lets the parent see what the child changes in the world. With private memory,
    // fork would give the child a copy and its changes would vanish with it.
    void* const memory = mmap(nullptr, sizeof(IdentityWorld), PROT_READ | PROT_WRITE,
                              MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    world = new (memory) IdentityWorld;
  }
  ~KilledGameTest() override { munmap(world, sizeof(IdentityWorld)); }

  /// How long the game took. Without a `deadline` nobody kills it.
  Engine::Seconds RunGame(const Play& play, std::optional<Engine::Seconds> deadline = {}) {
    const auto begin = std::chrono::steady_clock::now();
    const pid_t game_process = fork();
    if (game_process == 0) {
      Game game = Start();
      play(game);
      // Leaves at once, without destructors or exit handlers, so the child can't go on as a second
      // test runner.
      _exit(0);
    }
    if (deadline) {
      usleep(static_cast<useconds_t>(deadline->count() * 1e6));
      // If the child has already ended, this does nothing: its process id stays taken until
      // waitpid collects it.
      kill(game_process, SIGKILL);
    }
    waitpid(game_process, nullptr, 0);
    return std::chrono::steady_clock::now() - begin;
  }

  /// Kills the game at moments that are spread over `play`, and checks each next start. Every run
  /// of these tests kills it at slightly different moments.
  void KillDuring(const Play& play, const std::function<void()>& check_next_start) {
    // Round 0 runs undisturbed and measures the whole time; rounds 1 to 10 kill after that many
    // tenths. When the whole takes 50 ms, round 3 kills after 15 ms and round 10 at about the end.
    constexpr int Times = 10;
    Engine::Seconds whole{0};
    for (int i = 0; i <= Times; ++i) {
      // Without a fresh folder and world, the leftovers of one kill would decide the outcome of
      // the next round.
      for (const auto& entry : std::filesystem::directory_iterator(folder.Path())) {
        std::filesystem::remove(entry);
      }
      *world = IdentityWorld();
      world->AddPlayer("local-token-mira");
      Start().flow.Login();
      if (i == 0) {
        whole = RunGame(play);
      } else {
        RunGame(play, whole * i / Times);
      }
      check_next_start();
      ExpectNoSecretsOnDisk();
    }
  }

  void ExpectNoSecretsOnDisk() const {
    for (const auto& entry : std::filesystem::directory_iterator(folder.Path())) {
      std::ifstream file(entry.path(), std::ios::binary);
      // Reads raw bytes, so a half-written file that no parser would accept is searched, too.
      const std::string bytes(std::istreambuf_iterator<char>(file), {});
      EXPECT_EQ(bytes.find("s3cret"), std::string::npos) << entry.path();
    }
  }
};

TEST_F(KilledGameTest, AGuestIsNeverLostWhileSigningIn) {
  KillDuring([](Game& game) { game.flow.Login(); },
             [&] { EXPECT_EQ(PlayerOf(Start().flow.Login().Result()), Guest); });
}

TEST_F(KilledGameTest, ANewAccountIsKeptOrNobodyKnowsOfIt) {
  KillDuring(
      [](Game& game) {
        for (const auto& account : game.accounts->GetAccounts()) game.accounts->Delete(account);
        game.flow.Login();
      },
      [&] {
        // The kept account may be the old guest, when the kill came before the deletion, or the
        // new one. When nothing is kept, it doesn't matter which player the login gives, but
        // exactly one account has to be stored afterwards.
        const auto kept = Start().accounts->GetLastUsedAccount();
        const int player = PlayerOf(Start().flow.Login().Result());
        if (kept) EXPECT_EQ(player, kept->GameAccount.PlayerId.Value());
        EXPECT_EQ(Start().accounts->GetAccounts().size(), 1);
      });
}

TEST_F(KilledGameTest, AnAttachedLoginIsKnownAtTheNextStart) {
  KillDuring(
      [](Game& game) {
        game.flow.Login();
        game.flow.Attach(AuthenticationMethod::Facebook);
      },
      [&] {
        Game next = Start();
        EXPECT_EQ(PlayerOf(next.flow.Login().Result()), Guest);
        // The service may have stored the login just before the game died. The next start has to
        // agree with the service, whichever side of that moment the kill hit.
        EXPECT_EQ(next.flow.Account()->IsAnonymous(), !world->HasLogin(Guest));
      });
}

TEST_F(KilledGameTest, ASwitchOfAccountsKeepsBoth) {
  KillDuring(
      [](Game& game) {
        game.flow.Login();
        game.flow.Login(
            LoginCredentials{.Type = AuthenticationMethod::Facebook, .Secret = "local-token-mira"},
            false);
      },
      [&] {
        const auto accounts = Start().accounts->GetAccounts();
        EXPECT_EQ(accounts.at(0).GameAccount.PlayerId.Value(), Guest);
        // Two stored accounts mean that the switch was finished, so the next login gives Mira;
        // with one it is still the guest.
        EXPECT_EQ(PlayerOf(Start().flow.Login().Result()), accounts.size() == 2 ? Mira : Guest);
      });
}

TEST_F(KilledGameTest, ALogoutHappensOrDoesNot) {
  KillDuring(
      [](Game& game) {
        game.flow.Login();
        game.flow.Logout();
      },
      [&] {
        Game next = Start();
        const bool is_kept = !next.accounts->GetAccounts().empty();
        // Player 0 stands for a login that found no account, since LoginExisting makes none.
        EXPECT_EQ(PlayerOf(next.flow.LoginExisting().Result()), is_kept ? Guest : 0);
      });
}

}  // namespace
}  // namespace Qorvel::Authentication
