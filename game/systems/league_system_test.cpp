/*
 * Tests the way from a server message to the league model and its signals, and the conditions for
 * opening the table. Signals are noted as text in the order they come, and a refusal is recognised
 * by its popup.
 */
#include "game/systems/league_system.h"

#include "game/shell/signals/league_signals.h"
#include "game/systems/systems_fixture.h"

namespace Glintara::Systems {
namespace {

using namespace Network::Socket::Response;
using testing::ElementsAre;

class LeagueSystemTest : public SystemsFixture {
 protected:
  LeagueSystem leagues;
};

// The messages follow a league from joining to closing, and the notes must keep that order. The
// win leaves no note, as it has no signal of its own, and is looked for in the model instead.
TEST_F(LeagueSystemTest, TellsWhatTheServerHasSaidWhenTheModelKnowsIt) {
  Note<Config::UserJoinedLeagueSignal>("joined");
  Note<Config::LeagueInfoUpdatedSignal>("info");
  Note<Config::SaveMultiplierSignal>("offer");
  Note<Config::LeagueClosedSignal>("closed");
  Note<Config::LeagueEndedSignal>("ended");
  Hear(JoinLeagueResponse());
  LeagueInfoResponse info;
  info.LeagueName = "Junior";
  Hear(info);
  Hear(LeagueWinResponse());
  SaveMultiplierResponse offer;
  offer.Cost = 30;
  Hear(offer);
  EXPECT_EQ(league.UserLeague(), Data::ELeague::Junior);
  EXPECT_TRUE(league.TryConsumeWinResult());
  EXPECT_EQ(league.SaveMultiplierResponse()->Cost, 30);
  Hear(LeagueEndResponse());
  LeagueClosedResponse closed;
  closed.RemainingTime = 60;
  Hear(closed);
  EXPECT_TRUE(league.IsLeagueClosed());
  EXPECT_THAT(TakeNotes(), ElementsAre("joined", "info", "offer", "ended", "closed"));

  // The earlier win has been consumed above, so a result found now could only come from this
  // refused message.
  LeagueWinResponse refused;
  refused.Error = 1;
  Hear(refused);
  EXPECT_FALSE(league.TryConsumeWinResult());
}

// Goes through the refusals by changing one condition at a time. Each of the three calls that
// aren't refused leaves a note.
TEST_F(LeagueSystemTest, OpensTheLeagueForThoseWhoHaveReachedIt) {
  Note<Config::ShowLeagueSignal>("shown");
  const auto set_trophies = [this](std::int64_t trophies) {
    UserInfoChangeResponse change;
    change.Trophies = trophies;
    user.Update(change);
  };
  // True when a popup has appeared instead of the table. It lets a second pass before and after
  // dismissing it, so that one call doesn't see the popup of another.
  const auto is_refused = [this] {
    LeagueSystem::ShowLeagueRankings(true);
    main.Run(Engine::Seconds{1});
    const bool has_popup = popups.CurrentPopup() != nullptr;
    popups.ClearAndDismiss();
    main.Run(Engine::Seconds{1});
    return has_popup;
  };

  episodes.SetEpisodes({{}, {}, {.TrophyUpper = 1000}});
  set_trophies(999);
  EXPECT_TRUE(is_refused());
  set_trophies(1000);
  EXPECT_FALSE(is_refused());
  LeagueClosedResponse closed;
  closed.RemainingTime = 60;
  Hear(closed);
  EXPECT_TRUE(is_refused());
  // The closing lasts 60 s, and this frame alone is as long. No message announces the reopening.
  main.Frame(Engine::Seconds{60});
  EXPECT_FALSE(is_refused()) << "it opens by itself";
  LeagueInfoResponse info;
  info.LeagueName = "Genius";
  Hear(info);
  // Would be too few for a newcomer, but the player is in a league by now.
  set_trophies(0);
  EXPECT_FALSE(is_refused());
  EXPECT_THAT(notes, ElementsAre("shown True", "shown True", "shown True"));
}

}  // namespace
}  // namespace Glintara::Systems
