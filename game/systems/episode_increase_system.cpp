/*
 * Passes a successful EpisodeIncreasedResponse to EpisodesModel and then announces the model's
 * coins with SetCoinDifferenceSignal.
 */
#include "game/systems/episode_increase_system.h"

#include "core/signals/signal_bus.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/signals/player_signals.h"
#include "game/systems/successful_response.h"

namespace Glintara::Systems {

using Network::Socket::Response::EpisodeIncreasedResponse;

EpisodeIncreaseSystem::EpisodeIncreaseSystem()
    : _listening(OnSuccessful<EpisodeIncreasedResponse>(
          "EpisodeIncreaseSystem", [](const EpisodeIncreasedResponse& response) {
            auto& episodes = Data::EpisodesModel::Current();
            episodes.SetEpisodeIncreaseInfo(response);
            // The coins are read back from the model, so the response has to be stored there
            // first.
            Pennoro::Core::Signals::SignalBus::Get<Config::SetCoinDifferenceSignal>().Emit(
                episodes.GetEpisodeCoin());
          })) {}

}  // namespace Glintara::Systems
