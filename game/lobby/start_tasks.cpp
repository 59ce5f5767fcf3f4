/*
 * Coroutines that each deal with one piece of news for the player in the lobby. The first four ask
 * a shared model whether there is something to show, return at once if not, and otherwise open a
 * popup and wait until it is closed. A null popup counts as not shown, and there is nothing to
 * wait for. The last one asks about push notifications and sends the push id to the server.
 */
#include "game/lobby/start_tasks.h"

#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "core/text/unicode.h"
#include "engine/storage/texts.h"
#include "framework/adapters/one_signal_notifications.h"
#include "framework/log/qtr_logger.h"
#include "framework/screens/popup_system.h"
#include "framework/web/web_service.h"
#include "game/meta/gifts/comeback_bonus.h"
#include "game/meta/gifts/daily_bonus.h"
#include "game/shell/info_popup.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/player_signals.h"
#include "game/start/open_page.h"
#include "game/tracking/daily_bonus_tracking_helper.h"

namespace Glintara::Tasks {

using Engine::Task;

Task<> ShowFacebookAttachmentRewardTask::Execute() {
  using Network::Rest::Response::ELoginRewardReason;
  auto& user = Data::UserDataModel::Current();
  if (!user.Reward() || user.Reward()->Reason != ELoginRewardReason::FbAttachBonus) co_return;
  const auto popup = co_await Qtr::Popups::PopupSystem::Current().ShowPopup<Qtr::Popups::PopupBase>(
      "Popup - FacebookConnectReward", Qtr::Popups::Above);
  if (!popup) co_return;
  // The reward is consumed only once the popup is up, so one that couldn't open leaves it in
  // place.
  user.ConsumeLoginReward();
  co_await popup->Closed();
}

Task<> ShowComebackRewardTask::Execute() {
  using namespace Views::Popup;
  const auto& model = Data::DailyBonusModel::Current();
  if (!model.IsComebackBonusAvailable()) co_return;
  // The dereference of ComebackReward relies on the availability check above.
  const auto popup = co_await Qtr::Popups::PopupSystem::Current().ShowPopup<ComebackBonus>(
      "Popup - ComebackBonus", *model.Response().ComebackReward, Qtr::Popups::Above);
  if (popup) co_await popup->Closed();
}

Task<> ShowDailyBonusTask::Execute() {
  using namespace Views::Popup;
  const auto& model = Data::DailyBonusModel::Current();
  if (!model.IsDailyBonusAvailable()) co_return;
  // A copy, because the model may change while the popup is awaited; popup and tracking then get
  // the same data.
  const Data::DailyBonusResponse bonus = model.Response();
  const auto popup = co_await Qtr::Popups::PopupSystem::Current().ShowPopup<DailyBonus>(
      "Popup - DailyBonus", bonus);
  if (popup) {
    Tracking::DailyBonusTrackingHelper::Show(bonus);
    co_await popup->Closed();
  }
  // Sent even if the popup didn't open, but not when there was no bonus at all.
  Pennoro::Core::Signals::SignalBus::Get<Config::SetCoinDifferenceSignal>().Emit(0);
}

Task<> ShowVersionUpdatePopupTask::Execute() {
  using namespace Views::Popup;
  const auto update = Data::UserDataModel::Current().TryGetVersionUpdate();
  if (!update) co_return;
  const auto popup =
      co_await ShowInfo({.Title = Qorvel::Core::Util::ToUpper(update->UpdateTitle),
                         .Description = update->UpdateDescription,
                         .ActionButtonText = Engine::Texts::Current().Get("Lobby/ok")});
  if (!popup) co_return;
  // The answer is awaited before the closing, so the store page opens without waiting for the
  // popup to be gone.
  if (co_await popup->Answer() == InfoAnswer::Action) OpenPage(update->UpdateStoreUrl);
  co_await popup->Closed();
}

Task<> SaveOneSignalIdTask::Execute() {
  using Qtr::Notifications::Remote::OneSignalNotifications;
  using Qtr::Systems::Logging::QtrLogger;
  using Qtr::Web::WebService;
  OneSignalNotifications* push = Engine::current<OneSignalNotifications>;
  if (!push) co_return;
  co_await push->PromptPushNotificationPermissionIfNeeded();

  WebService& service = WebService::Current();
  const auto answer = co_await service.SendRequestAsync(service.CreateRequest(
      Qtr::Web::WebMethod::Get, "onesignal/add", {{"oneSignalId", push->GetUserId()}}));
  // A failed request is only logged: the task ends as usual and doesn't try again.
  if (answer.IsTimeout) {
    QtrLogger::Info("[SaveOneSignalIdTask]::SaveId WebRequest timeout.");
  } else if (!answer.IsSuccess) {
    QtrLogger::Info(
        Qorvel::Core::Format("[SaveOneSignalIdTask]::SaveId HttpStatus: {0}", answer.HttpStatus));
  }
}

}  // namespace Glintara::Tasks
