#include "core/signals/signal_bus.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/list.h"
#include "framework/adapters/facebook_service.h"
#include "framework/display/text_utils.h"
#include "game/lobby/friends/friend_view.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/shell/signals/login_signals.h"
#include "game/shell/systems/friends_system.h"
#include "game/start/attach_account_task.h"
#include "game/tracking/session_tracking.h"

namespace Glintara::Views::Lobby::Friends {

using namespace Engine;
using Pennoro::Core::Signals::SignalBus;
using Qorvel::Qdk::Services::Identity::AuthenticationMethod;
using Systems::FriendsSystem;

namespace {

/// The player and their friends, asked for anew whenever the page is opened. Who has none can log
/// in to find them.
class FriendsPanel final : public Component {
 protected:
  void Bind(Fields& fields) override {
    fields.Child("You", _your_name);
    fields.Child("Friends", _list);
    fields.Child("Friend", _row);
    fields.Child("NoFriends", _no_friends);
    fields.Child("Invitation", _invitation);
    fields.Child("LogIn", _log_in);
  }

  void OnEnable() override {
    _your_name->SetText(Qtr::Utils::TextUtils::GetShortName(Data::UserDataModel::Current().Name()));
    ShowFriends();
    UntilDisabled() += SignalBus::Get<Config::LobbyPageChangeStartSignal>().AddListener(
        [this](Config::LobbyPage page) {
          if (page == Config::LobbyPage::Friends) FetchFriends();
        });
    UntilDisabled() += _log_in->OnClickUntilDone(LogIn);
  }

 private:
  Task<> FetchFriends() {
    co_await FriendsSystem::Current().Initialize();
    if (!IsAlive()) co_return;
    FriendsSystem::Current().RefreshFriends();
    ShowFriends();
  }

  void ShowFriends() {
    const auto& friends = FriendsSystem::Current().Friends();
    _list->Clear();
    for (const Data::FriendModel& one : friends) {
      _list->Add<FriendView>(_row, [user_id = one.UserId](FriendView& row) {
        if (const auto* found = FriendsSystem::Current().TryGetFriendByUid(user_id)) {
          row.Show(*found);
        }
      });
    }
    _list->Owner().SetActive(!friends.empty());

    const bool is_logged_in = Qtr::Systems::Authentication::FacebookService::Current().IsLoggedIn();
    _no_friends->SetActive(friends.empty());
    _invitation->SetKey(is_logged_in ? "Friends/nobody" : "Friends/log_in_to_find");
    _log_in->Owner().SetActive(!is_logged_in);
  }

  static Task<> LogIn() {
    Tracking::AccountLoginTrackingHelper::SetAuthenticateDomain("friends");
    co_await Tasks::AttachAccountTask::Execute(AuthenticationMethod::Facebook);
  }

  Ref<Text> _your_name;
  Ref<List> _list;
  Template _row;
  Ref<Object> _no_friends;
  Ref<Text> _invitation;
  Ref<Button> _log_in;
};

const LayoutTag<FriendsPanel> Tag("FriendsPanel");

}  // namespace

}  // namespace Glintara::Views::Lobby::Friends
