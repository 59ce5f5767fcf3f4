#include "game/lobby/friends/friend_view.h"

#include "core/signals/signal_bus.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tween.h"
#include "framework/display/text_utils.h"
#include "game/shell/signals/friend_signals.h"
#include "game/shell/systems/challenge_system.h"
#include "game/tracking/match_tracking.h"

namespace Glintara::Views::Lobby::Friends {

using namespace Engine;
using namespace std::chrono_literals;
using namespace Qtr::Utils;
using Pennoro::Core::Signals::SignalBus;

const LayoutTag<FriendView> Tag("FriendView");

void FriendView::Bind(Fields& fields) {
  fields.Child("Player", _player);
  fields.Child("Name", _name);
  fields.Child("Trophies", _trophies);
  fields.Child("Online", _online);
  fields.Child("Offline", _offline);
  fields.Child("Challenge", _challenge);
  fields.Child("ToSend", _to_send);
  fields.Child("Sent", _sent);
}

void FriendView::OnEnable() {
  UntilDisabled() +=
      SignalBus::Get<Config::FriendOnlineSignal>().AddListener([this](std::int64_t user_id) {
        if (user_id == _user_id) ShowOnline(true);
      });
  UntilDisabled() +=
      SignalBus::Get<Config::FriendOfflineSignal>().AddListener([this](std::int64_t user_id) {
        if (user_id == _user_id) ShowOnline(false);
      });
  UntilDisabled() += _challenge->OnClick([this] { Challenge(); });
}

void FriendView::Show(const Data::FriendModel& one) {
  if (one.UserId != _user_id) {
    _pause.End();
    ShowSent(false);
  }
  _user_id = one.UserId;
  _name->SetText(TextUtils::GetShortName(one.Name));
  _trophies->SetText(TextUtils::FormatCount(one.Trophy));
  ShowOnline(one.IsOnline);
}

void FriendView::ShowOnline(bool is_online) {
  constexpr float Faded = 0.5f;
  _online->SetActive(is_online);
  _offline->SetActive(!is_online);
  _player->SetAlpha(is_online ? 1 : Faded);
}

void FriendView::Challenge() {
  using namespace Tracking;
  Systems::ChallengeSystem::SendChallengeRequest(_user_id);
  GameStartTrackingHelper::SetGameStartDirectory(GameStartTrackingHelper::DirectoryChallenge);
  ShowSent(true);
  _pause = Tween::After(5s, [this] { ShowSent(false); });
}

void FriendView::ShowSent(bool is_sent) {
  _challenge->SetInteractable(!is_sent);
  _to_send->SetActive(!is_sent);
  _sent->SetActive(is_sent);
}

}  // namespace Glintara::Views::Lobby::Friends
