/*
 * Passes the league messages of the game server on to the `LeagueModel` and then tells the rest of
 * the game by signal. The listeners keep nothing themselves and live as long as the system does.
 * Opening the table is apart from this: it reads the models and either emits a signal or shows a
 * message.
 */
#include "game/systems/league_system.h"

#include "core/signals/signal_bus.h"
#include "game/shell/error_popups.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/models/league_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/league_signals.h"
#include "game/systems/successful_response.h"
#include "game/tracking/league_tracking_helper.h"

namespace Glintara::Systems {

using namespace Network::Socket::Response;
using Data::LeagueModel;
using Pennoro::Core::Signals::SignalBus;

// Where a handler emits a signal, the model is updated first, so whoever hears the signal can read
// the new state. Refused messages don't get this far.
LeagueSystem::LeagueSystem() {
  constexpr auto Name = "LeagueSystem";
  _listening += OnSuccessful<JoinLeagueResponse>(Name, [](const auto&) {
    Tracking::LeagueTrackingHelper::LeagueStarted();
    LeagueModel::Current().UserJoinedLeague();
    SignalBus::Get<Config::UserJoinedLeagueSignal>().Emit();
  });
  _listening += OnSuccessful<LeagueEndResponse>(Name, [](const auto&) {
    LeagueModel::Current().LeagueEnded();
    SignalBus::Get<Config::LeagueEndedSignal>().Emit();
  });
  _listening += OnSuccessful<LeagueInfoResponse>(Name, [](const auto& info) {
    LeagueModel::Current().Update(info);
    SignalBus::Get<Config::LeagueInfoUpdatedSignal>().Emit();
  });
  // No signal here: the win waits in the model until someone takes it.
  _listening += OnSuccessful<LeagueWinResponse>(
      Name, [](const auto& win) { LeagueModel::Current().LeagueWin(win); });
  _listening += OnSuccessful<LeagueLoseResponse>(Name, [](const auto&) {});
  _listening += OnSuccessful<SaveMultiplierResponse>(Name, [](const auto& offer) {
    LeagueModel::Current().CacheSaveMultiplierResponse(offer);
    SignalBus::Get<Config::SaveMultiplierSignal>().Emit();
  });
  _listening += OnSuccessful<LeagueClosedResponse>(Name, [](const auto& closed) {
    LeagueModel::Current().LeagueClosed(closed);
    SignalBus::Get<Config::LeagueClosedSignal>().Emit();
  });
}

// The refusals concern only players without a league. Those in one see their table even when
// leagues are closed or their trophies have dropped. If both refusals apply, the missing episodes
// are named first.
void LeagueSystem::ShowLeagueRankings(bool is_from_league_page) {
  const auto& league = LeagueModel::Current();
  const auto& episodes = Data::EpisodesModel::Current();
  const bool has_no_league = league.UserLeague() == Data::ELeague::None;
  // The limit itself is enough: with a maximum of 1000, 999 trophies are refused and 1000 are not.
  // Until the episodes are loaded the limit is unknown, and this check is passed over.
  if (has_no_league && episodes.IsLoaded() &&
      Data::UserDataModel::Current().Trophy() < episodes.GetMaxTrophy()) {
    ShowSorry("League/complete_episodes", {});
  } else if (has_no_league && league.IsLeagueClosed()) {
    ShowSorry("League/closed", {});
  } else {
    SignalBus::Get<Config::ShowLeagueSignal>().Emit(is_from_league_page);
  }
}

}  // namespace Glintara::Systems
