/*
 * Runs crowds of simulated players against a duel server in stepped time and checks what they
 * leave behind: complaints, sums and an idle server. Each test builds its own RandomDuels, plays
 * until enough matches have ended and only then reads the results. Hanging up comes last, because
 * no player can go on after it.
 */
#include <cstdlib>
#include <gmock/gmock.h>

#include "backend/duels/random_duels_fixture.h"

namespace Glintara::Servers {
namespace {

using testing::IsEmpty;

/// `DUELS=10000 build/release/backend_duels_test` plays more of them.
int DuelCount() {
  const char* wanted = std::getenv("DUELS");
  // Text that is not a number gives 0, and then no match is waited for.
  return wanted ? std::atoi(wanted) : 40;
}

void ExpectNothingLeft(RandomDuels& duels) {
  duels.HangUp();
  EXPECT_TRUE(duels.Server().IsIdle());
}

TEST(RandomDuels, HonestPlayersSeeNoErrorAndOneOfThemWins) {
  RandomDuels duels({.players = 20});
  duels.Run(DuelCount());
  EXPECT_THAT(duels.Complaints(), IsEmpty());
  // No bots step in here, so 7 matches must give 7 wins, 7 losses and 14 games.
  EXPECT_EQ(duels.Sum(&RandomPlayer::Wins), duels.Sum(&RandomPlayer::Losses));
  EXPECT_EQ(
      duels.TheWorld().database.Get<int>("SELECT sum(games) FROM player WHERE user_uid >= 1000"),
      2 * duels.Matches());
  ExpectNothingLeft(duels);
}

TEST(RandomDuels, HonestPlayersOnABadLineAreNeverRefused) {
  RandomDuels duels({.players = 20,
                     .seed = 4,
                     .steps_for_each_lost_connection = 300,
                     .longest_absence = 10,
                     .longest_pause = 5,
                     .longest_hold = 10,
                     .bot_after = Engine::Seconds(6)});
  duels.Run(DuelCount());
  EXPECT_THAT(duels.Complaints(), IsEmpty());
  ExpectNothingLeft(duels);
}

// Complaints are not checked, since lies are meant to bring errors.
TEST(RandomDuels, LiarsAndLostConnectionsDontStopTheOthers) {
  RandomDuels duels({.players = 20,
                     .seed = 2,
                     .honest_requests_for_each_lie = 20,
                     .steps_for_each_lost_connection = 1000,
                     .bot_after = Engine::Seconds(6)});
  duels.Run(DuelCount());
  ExpectNothingLeft(duels);
}

TEST(RandomDuels, TheSameSeedGivesTheSameBytes) {
  const auto play = [] {
    RandomDuels duels({.players = 3,
                       .seed = 3,
                       .honest_requests_for_each_lie = 30,
                       .bot_after = Engine::Seconds(6)});
    duels.Run(6);
    return duels.Fingerprint();
  };
  // std::hash is only sure to repeat within one run of the program, so two plays are compared and
  // no number is stored.
  EXPECT_EQ(play(), play());
}

}  // namespace
}  // namespace Glintara::Servers
