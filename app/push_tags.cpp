/*
 * Hands the push service the player's notification setting, id, trophies and coins. Each function
 * fetches the current service anew and does nothing where there is none, so callers need no check
 * of their own.
 */
#include "app/push_tags.h"

#include "core/text/text.h"
#include "framework/adapters/one_signal_notifications.h"
#include "game/shell/models/user_config_model.h"
#include "game/shell/models/user_data_model.h"

namespace Glintara {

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

// Trophies and coins go out as text, with the values of this moment; a later change needs another
// call.
void SendPushTags() {
  OneSignalNotifications* push = Engine::current<OneSignalNotifications>;
  const auto& user = Data::UserDataModel::Current();
  if (push) push->SendTags({{"Trophy", ToText(user.Trophy())}, {"Coins", ToText(user.Coins())}});
}

}  // namespace Glintara
