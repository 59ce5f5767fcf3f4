#include "game/systems/user_info_update_system.h"

#include "core/signals/signal_bus.h"
#include "game/protocol/messages/player_responses.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/streak_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/player_signals.h"
#include "game/systems/successful_response.h"

namespace Glintara::Systems {

using Network::Socket::Response::UserInfoChangeResponse;

UserInfoUpdateSystem::UserInfoUpdateSystem()
    : _listening(OnSuccessful<UserInfoChangeResponse>(
          "UserInfoUpdateSystem", [](const UserInfoChangeResponse& response) {
            Data::UserDataModel::Current().Update(response);
            Data::StreakModel::Current().Update(response);
            Data::BoostersModel::Current().SetInventory(response.Inventory);
            Pennoro::Core::Signals::SignalBus::Get<Config::UserInfoChangeResponseSignal>().Emit(
                response);
          })) {}

}  // namespace Glintara::Systems
