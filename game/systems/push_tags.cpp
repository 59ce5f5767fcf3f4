/*
 * Passes the player's notification wish, user id and tags to the current push adapter. Each
 * function looks the adapter up anew and does nothing when there is none, so callers needn't check
 * whether push is configured.
 */
#include "game/systems/push_tags.h"

#include "core/text/text.h"
#include "framework/adapters/one_signal_notifications.h"
#include "game/protocol/connection/game_service.h"
#include "game/shell/models/user_config_model.h"
#include "game/shell/models/user_data_model.h"

namespace Glintara::Systems {

using Qorvel::Core::ToText;
using Qtr::Notifications::Remote::OneSignalNotifications;

void SetPushWanted() {
  OneSignalNotifications* push = Engine::current<OneSignalNotifications>;
  if (!push) return;
  push->SetWanted(Data::UserConfigModel::IsEnabled(Data::UserConfigType::Notifications));
}

void SetPushUser() {
  OneSignalNotifications* push = Engine::current<OneSignalNotifications>;
  if (push) push->SetUserId(ToText(Data::UserDataModel::Current().UserId()));
}

void SendPushTags() {
  OneSignalNotifications* push = Engine::current<OneSignalNotifications>;
  // Tags wait for the login, so that the service doesn't get trophies and coins from before the
  // server has told them.
  if (!push || !Network::GameService::Current().IsLoggedIn()) return;
  const auto& user = Data::UserDataModel::Current();
  push->SendTags({{"Trophy", ToText(user.Trophy())}, {"Coins", ToText(user.Coins())}});
}

}  // namespace Glintara::Systems
