/*
 * Shows one friend in a row and follows the signals about them. A click sends a challenge but
 * leaves the button alone; the signal that the request was queued is what blocks it, until the
 * request leaves the queue or five seconds have passed.
 */
#include "game/lobby/friends/friend_view.h"

#include "core/signals/signal_bus.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tween.h"
#include "framework/display/text_utils.h"
#include "game/shell/signals/friend_signals.h"
#include "game/systems/challenge_system.h"
#include "game/tracking/match_tracking.h"

namespace Glintara::Views::Lobby::Friends {

using namespace Engine;
using namespace std::chrono_literals;
using namespace Qtr::Utils;
using Pennoro::Core::Signals::SignalBus;

const LayoutTag<FriendView> Tag("FriendView");

void FriendView::OnEnable() {
  // The id is compared when a signal arrives, so a row that was given another friend follows the
  // new one.
  const auto hear = [this](auto& signal, auto show) {
    UntilDisabled() += signal.AddListener([this, show](std::int64_t user_id) {
      if (user_id == _user_id) show();
    });
  };
  hear(SignalBus::Get<Config::FriendOnlineSignal>(), [this] { ShowOnline(true); });
  hear(SignalBus::Get<Config::FriendOfflineSignal>(), [this] { ShowOnline(false); });
  hear(SignalBus::Get<Config::ChallengeRequestEnqueuedSignal>(), [this] { ShowSent(); });
  hear(SignalBus::Get<Config::ChallengeRequestDequeuedSignal>(), [this] { ShowFree(); });
  UntilDisabled() += _challenge->OnClick([this] {
    using namespace Tracking;
    Systems::ChallengeSystem::Current().SendChallengeRequest(_user_id);
    GameStartTrackingHelper::SetGameStartDirectory(GameStartTrackingHelper::DirectoryChallenge);
  });
}

void FriendView::Show(const Data::FriendModel& one) {
  // A row that changes to another friend must not keep the blocked button; the same friend shown
  // again keeps it.
  if (one.UserId != _user_id) ShowFree();
  _user_id = one.UserId;
  _name->SetText(one.Name);
  _trophies->SetText([count = one.Trophy] { return TextUtils::FormatCount(count); });
  ShowOnline(one.IsOnline);
}

void FriendView::ShowOnline(bool is_online) {
  constexpr float Faded = 0.78f;
  _online->SetActive(is_online);
  _offline->SetActive(!is_online);
  _player->SetAlpha(is_online ? 1 : Faded);
}

void FriendView::ShowSent() {
  _challenge->SetInteractable(false);
  _to_send->SetActive(false);
  _sent->SetActive(true);
  _pause = Tween::After(5s, [this] { ShowFree(); }).LinkTo(*this);
}

void FriendView::ShowFree() {
  // The timer ends first; otherwise one left from an earlier challenge could free the button too
  // soon after the next.
  _pause.End();
  _challenge->SetInteractable(true);
  _to_send->SetActive(true);
  _sent->SetActive(false);
}

}  // namespace Glintara::Views::Lobby::Friends
