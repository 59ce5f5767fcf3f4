#include "game/meta/league/save_multiplier.h"

#include "core/signals/signal_bus.h"
#include "engine/stage/objects/layout_tag.h"
#include "framework/display/text_utils.h"
#include "framework/log/qtr_logger.h"
#include "framework/screens/popup_system.h"
#include "game/protocol/connection/game_service.h"
#include "game/protocol/messages/match_responses.h"
#include "game/protocol/messages/requests.h"
#include "game/shell/error_popups.h"
#include "game/shell/models/league_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/league_signals.h"
#include "game/tracking/league_tracking_helper.h"

namespace Glintara::Views::League {

using namespace Engine;
using namespace Tracking::LeagueTrackingHelper;
using Data::LeagueModel;
using Network::GameService;

const LayoutTag<SaveMultiplier> Tag("SaveMultiplier");

namespace {

/// The player keeps the multiplier unless the server refuses, which it says with this response.
/// After a success it sends the new state of the league and the coins instead. A
/// `SaveMultiplierResponse` without an error is another offer.
Task<> Buy() {
  using Network::Socket::Response::SaveMultiplierResponse;
  const auto answer = co_await GameService::Current().Ask<SaveMultiplierResponse>(
      Network::Socket::Request::SaveMultiplierRequest{.Save = true}, Seconds::max());
  if (!answer || answer->IsSuccessful()) co_return;
  LeagueModel::Current().UpdateMultiplierIndex(0);
  Pennoro::Core::Signals::SignalBus::Get<Config::LeagueInfoUpdatedSignal>().Emit();
  ShowSorry("League/not_kept", {});
}

}  // namespace

void SaveMultiplier::SetData(const Network::Socket::Response::SaveMultiplierResponse& offer) {
  _cost = offer.Cost;
  _price->SetText(Qtr::Utils::TextUtils::FormatCount(_cost));
  LeagueModel::Current().UpdateMultiplierIndex(offer.OldMultiplierIndex);
  _multipliers->Show();
}

void SaveMultiplier::OnEnable() {
  UntilDisabled() += _save->OnClickUntilDone([this] { return Save(); });
  UntilDisabled() += _close->OnClick([this] { Decline(); });
  // The server repeats the offer at the next login.
  UntilDisabled() += GameService::Current().OnDisconnected([this](auto) { Dismiss(); });
  // The offer ends with the next match, which the rival may begin.
  UntilDisabled() +=
      GameService::Current().RegisterForResponse<Network::Socket::Response::StartGameResponse>(
          [this](const auto& start) {
            if (start.IsSuccessful()) Dismiss();
          });
}

void SaveMultiplier::OnStart() {
  SaveMultiplierSeen(_cost);
}

Task<> SaveMultiplier::Save() {
  if (IsClosing()) co_return;
  SaveMultiplierAccepted(_cost);
  if (Data::UserDataModel::Current().Coins() >= _cost) {
    Buy();
    SaveMultiplierSucceeded(_cost);
    co_return EndOffer();
  }
  Qtr::Systems::Logging::QtrLogger::Info(
      "[SaveMultiplier]::Not Enough Chips to save multipliers!..");
  const auto shop = co_await Qtr::Popups::PopupSystem::Current().ShowPopup<PopupBase>(
      "Popup - Shop", Qtr::Popups::Above);
  if (shop) co_await shop->Closed();
}

void SaveMultiplier::Decline() {
  if (IsClosing()) return;
  SaveMultiplierRejected(_cost);
  LeagueModel::Current().UpdateMultiplierIndex(0);
  GameService::Current().SendRequest(Network::Socket::Request::SaveMultiplierRequest());
  EndOffer();
}

void SaveMultiplier::EndOffer() {
  LeagueModel::Current().CacheSaveMultiplierResponse({});
  Dismiss();
}

}  // namespace Glintara::Views::League
