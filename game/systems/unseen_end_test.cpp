/*
 * Checks what players are told about a duel whose end they missed. A test logs the player in,
 * remembers the duel, and logs in again with other values, which stand for what happened
 * meanwhile. `Read` then opens the message as the lobby would, answers it and returns its words.
 * Reading twice shows whether the duel has been forgotten.
 */
#include "game/systems/unseen_end.h"

#include "engine/runtime/workers.h"
#include "engine/stage/graphics/text.h"
#include "engine/storage/texts.h"
#include "game/shell/info_popup.h"
#include "game/systems/challenge_system.h"
#include "game/systems/game_end_state_system.h"
#include "game/systems/systems_fixture.h"

namespace Glintara::Systems {
namespace {

using namespace std::chrono_literals;
using Network::Socket::Response::AuthenticateResponse;

class UnseenEndTest : public SystemsFixture {
 protected:
  UnseenEndTest() {
    // Replaces the fixture's texts, and must do so before the new `Texts` is made in the next
    // step. Each way to end has its own words, so the message alone tells which one was chosen.
    assets.Write("texts/English.txt",
                 "[Lobby]\nyour_duel = !\nok = OK\nduel_cost = lost {0}\nduel_lost = lost\n"
                 "duel_won = won\nduel_over = over\nduel_broken_off = broken off");
    current_texts.emplace(texts.emplace());
  }

  /// Signs the player in with these values.
  void LogIn(std::int64_t games, std::int64_t trophies, int wins_in_a_row) {
    // Updates the models directly, without the server. Both are needed: games and trophies tell
    // whether a duel has counted, and the streak tells who won.
    AuthenticateResponse login;
    login.GameCount = games;
    login.Trophy = trophies;
    login.StreakModeProgress = wins_in_a_row;
    user.Update(login);
    streak.Update(login);
  }

  /// Returns the message that the player reads in the lobby, if they aren't called away.
  std::string Read(Views::Popup::InfoAnswer answer = Views::Popup::InfoAnswer::Action) {
    // The task runs on until the popup is answered, so it is started here and the loop is run for
    // it. No popup after half a second means that there was nothing to say.
    UnseenEnd::Tell();
    main.Run(0.5s);
    const auto popup = popups.CurrentPopup();
    if (!popup) return {};
    // The words are copied before the popup is dismissed.
    std::string words = popup->Owner().Child("Message")->Get<Engine::Text>()->GetText();
    dynamic_cast<Views::Popup::InfoPopup&>(*popup).Dismiss(answer);
    main.Run(0.5s);
    return words;
  }

  const Engine::Workers no_threads{0};
  std::optional<Engine::Texts> texts;
  std::optional<Engine::MakeCurrent<Engine::Texts>> current_texts;
  ChallengeSystem challenges;
  GameEndStateSystem game_end;
};

TEST_F(UnseenEndTest, SaysWhatHasBecomeOfTheDuelOnce) {
  struct Case {
    std::int64_t trophies_before, games, trophies;
    int wins_in_a_row;
    const char* words;
    std::optional<bool> has_won;  // what the friends in the lobby comment on
  };
  // The number of games decides first. With 500 trophies before and after, a game more and a
  // streak, the duel is won; without a streak and with nothing lost, the text names no amount. The
  // same games and trophies mean that it was broken off, whatever the streak.
  for (const Case& one : {Case{50, 8, 45, 0, "lost 5", false}, Case{0, 8, 0, 0, "lost", false},
                          Case{50, 8, 60, 1, "won", true}, Case{500, 8, 500, 3, "won", true},
                          Case{50, 7, 50, 2, "broken off", {}}}) {
    // The streak of 2 from before the duel must not count as a win: only the one from the next
    // login is looked at.
    LogIn(7, one.trophies_before, 2);
    match.SetSessionAsTutorial();  // as at the start of any duel, nobody has won yet
    UnseenEnd::Remember();
    EXPECT_FALSE(preferences.IsChanged()) << "the game may be killed now";
    LogIn(one.games, one.trophies, one.wins_in_a_row);
    UnseenEnd::CorrectResult();
    // For a duel that was broken off the key must be gone, not false, because it was neither won
    // nor lost.
    EXPECT_EQ(preferences.HasKey(Data::GameManager::HasWonKey), one.has_won.has_value());
    EXPECT_EQ(preferences.GetBool(Data::GameManager::HasWonKey), one.has_won.value_or(false));
    EXPECT_EQ(Read(), one.words);
    EXPECT_EQ(Read(), "");
  }
}

TEST_F(UnseenEndTest, SaysSoWhenTheConnectionIsLostBeforeTheResultIsSeen) {
  LogIn(7, 50, 0);
  UnseenEnd::Remember();
  // The server's result alone doesn't make the game forget the duel.
  Hear(Network::Socket::Response::GameEndResponse());
  LogIn(8, 45, 0);
  // Any answer but `Action` leaves the duel stored, so the next `Read`, which uses `Action`, finds
  // it again and then clears it.
  EXPECT_EQ(Read(Views::Popup::InfoAnswer::Close), "lost 5");
  EXPECT_EQ(Read(), "lost 5") << "the player was called away before they have read it";
  EXPECT_FALSE(preferences.IsChanged()) << "after a crash they would be told again";
}

TEST_F(UnseenEndTest, SaysSoWhenADuelHasBegunAndEndedDuringASearch) {
  LogIn(7, 50, 0);
  UnseenEnd::RememberSearch();
  // Nothing has changed since the search began, so there was no duel, and `Tell` forgets the
  // search silently.
  LogIn(7, 50, 0);
  EXPECT_EQ(Read(), "") << "nobody was found";
  UnseenEnd::RememberSearch();
  LogIn(8, 45, 0);
  EXPECT_EQ(Read(), "lost 5");

  UnseenEnd::RememberSearch();
  LogIn(9, 40, 0);
  // The search was stored with 8 games and 45 trophies, and the login already shows its duel as
  // lost. Storing 9 and 40 now would make it look broken off, so the old values must stay.
  UnseenEnd::Remember();  // it still opens when the login comes
  EXPECT_EQ(Read(), "lost 5");
}

TEST_F(UnseenEndTest, SaysNothingOfADuelThatWasSeenToItsEndOrIsSomebodyElses) {
  LogIn(7, 50, 0);
  UnseenEnd::Remember();
  UnseenEnd::Forget();
  LogIn(8, 45, 0);
  EXPECT_EQ(Read(), "");

  UnseenEnd::Remember();
  {
    // Becomes the current preferences until the end of the block. The duel is stored under the
    // other player's, so nothing is found here.
    const Data::PlayerPreferences somebody_else(8);
    EXPECT_EQ(Read(), "");
  }
  // Nothing has changed since the second `Remember`, which stored 8 games and 45 trophies.
  EXPECT_EQ(Read(), "broken off") << "the player is back";
}

}  // namespace
}  // namespace Glintara::Systems
