/*
 * Listens to the game server for as long as the system lives, and brings its news about the player
 * into the models. Responses with an error are logged and change nothing. In both handlers the
 * models come first and the signal last, because listeners read the models when they hear it.
 */
#include "game/systems/user_info_update_system.h"

#include "core/signals/signal_bus.h"
#include "game/protocol/messages/player_responses.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/models/streak_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/player_signals.h"
#include "game/systems/successful_response.h"

namespace Glintara::Systems {

using namespace Network::Socket::Response;
using Pennoro::Core::Signals::SignalBus;

UserInfoUpdateSystem::UserInfoUpdateSystem() {
  _listening += OnSuccessful<UserInfoChangeResponse>("UserInfoUpdateSystem", [](const auto& news) {
    Data::UserDataModel::Current().Update(news);
    Data::StreakModel::Current().Update(news);
    Data::BoostersModel::Current().SetInventory(news.Inventory);
    SignalBus::Get<Config::UserInfoChangeResponseSignal>().Emit(news);
  });
  _listening +=
      OnSuccessful<EpisodeIncreasedResponse>("EpisodeIncreaseSystem", [](const auto& news) {
        auto& episodes = Data::EpisodesModel::Current();
        episodes.SetEpisodeIncreaseInfo(news);
        // These coins are held back: the header's counter leaves them out of its target until
        // another signal changes the amount.
        SignalBus::Get<Config::SetCoinDifferenceSignal>().Emit(episodes.GetEpisodeCoin());
      });
}

}  // namespace Glintara::Systems
