/*
 * Fills the friends page from the shared friends system and redraws the whole list after each step
 * of fetching. A switch to the page or a press on Retry starts the fetching, while enabling the
 * panel just shows what is already known. An empty page gets either a sign that friends are being
 * fetched or a reason, with a button where one can help.
 */
#include <algorithm>
#include <functional>
#include <tuple>

#include "core/signals/signal_bus.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/list.h"
#include "framework/adapters/facebook_service.h"
#include "game/lobby/friends/friend_view.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/shell/signals/login_signals.h"
#include "game/start/attach_account_task.h"
#include "game/systems/fetch_friends.h"
#include "game/systems/friends_system.h"
#include "game/tracking/session_tracking.h"

namespace Glintara::Views::Lobby::Friends {

using namespace Engine;
using Pennoro::Core::Signals::SignalBus;
using Qorvel::Qdk::Services::Identity::AuthenticationMethod;
using Qtr::Systems::Authentication::FacebookService;
using Systems::FriendsSystem;

namespace {

/// The player and their friends, those who are online first, then by their trophies. They are
/// fetched once for each login, and who is online whenever the page is opened. If there are none,
/// the page says why, and what to do.
class FriendsPanel final : public Component {
 protected:
  void OnEnable() override {
    _your_name->SetText(Data::UserDataModel::Current().Name());
    ShowFriends(HaveToCome());
    UntilDisabled() += SignalBus::Get<Config::LobbyPageChangeStartSignal>().AddListener(
        [this](Config::LobbyPage page) {
          if (page == Config::LobbyPage::Friends) FetchFriends();
        });
    UntilDisabled() += _log_in->OnClickUntilDone(LogIn);
    UntilDisabled() += _retry->OnClickUntilDone([this] { return FetchFriends(); });
  }

 private:
  Task<> FetchFriends() {
    auto& friends = FriendsSystem::Current();
    // The sign of fetching is for the first load; later the old list stays in view while it is
    // refreshed.
    if (HaveToCome()) ShowFriends(true);
    co_await friends.Initialize();
    // Shows the friends right away; the second pass below brings in what the refresh changed.
    ShowFriends();
    co_await friends.RefreshFriends();
    ShowFriends();
  }

  static bool HaveToCome() {
    // Without a login nothing can be on its way, so the page asks for one instead of waiting.
    return !FriendsSystem::Current().IsInitialized() && FacebookService::Current().IsLoggedIn();
  }

  void ShowFriends(bool is_fetching = false) {
    _list->Clear();
    auto friends = FriendsSystem::Current().Friends();
    // Descending order on the whole tuple: someone online with 50 trophies comes before someone
    // offline with 900. The id settles ties, so equal friends don't change places between redraws.
    std::ranges::sort(friends, std::greater(), [](const Data::FriendModel& one) {
      return std::tuple(one.IsOnline, one.Trophy, one.UserId);
    });
    for (const Data::FriendModel& one : friends) AddFriend(one.UserId);
    const bool has_friends = !friends.empty();
    _list->Owner().SetActive(has_friends);
    _fetching->SetActive(is_fetching);
    _no_friends->SetActive(!has_friends && !is_fetching);
    if (!has_friends) ExplainWhy();
  }

  void AddFriend(std::int64_t user_id) {
    _list->Add<FriendView>(_row, [user_id](FriendView& row) {
      // The row looks its friend up by id when it is filled, so it doesn't depend on the sorted
      // list, which ends with ShowFriends. An id that isn't found leaves the row as it is.
      if (const auto* found = FriendsSystem::Current().TryGetFriendByUid(user_id)) {
        row.Show(*found);
      }
    });
  }

  void ExplainWhy() {
    const auto& network = FacebookService::Current();
    const bool is_logged_in = network.IsLoggedIn();
    // Also true during the first fetch, but the reason is hidden then.
    const bool has_failed = is_logged_in && !FriendsSystem::Current().IsInitialized();
    // The order matters, because each case takes for granted that those before it don't apply. A
    // loaded but empty list gives "Friends/nobody" and neither button.
    _reason->SetKey(!is_logged_in                                        ? "Friends/log_in_to_find"
                    : !has_failed                                        ? "Friends/nobody"
                    : !network.HasPermission(Systems::FriendsPermission) ? "Friends/not_allowed"
                                                                         : "Friends/not_found");
    _log_in->Owner().SetActive(!is_logged_in);
    _retry->Owner().SetActive(has_failed);
  }

  static Task<> LogIn() {
    Tracking::AccountLoginTrackingHelper::SetAuthenticateDomain("friends");
    co_await Tasks::AttachAccountTask::Execute(AuthenticationMethod::Facebook);
  }

  Ref<Text> _your_name = Child("You");
  Ref<List> _list = Child("Friends");
  Template _row = Child("Friend");
  Ref<Object> _fetching = Child("Fetching");
  Ref<Object> _no_friends = Child("NoFriends");
  Ref<Text> _reason = Child("Reason");
  Ref<Button> _log_in = Child("LogIn");
  Ref<Button> _retry = Child("Retry");
};

const LayoutTag<FriendsPanel> Tag("FriendsPanel");

}  // namespace

}  // namespace Glintara::Views::Lobby::Friends
