/*
 * Shows one of four faces: the player's league, the time until leagues open, an invitation, or how
 * far away they are. Show picks the face from the models and refreshes it, and can be called at
 * any time. Open does the same, then fetches the league's table and shows again with the number of
 * batteries. League signals lead to Open while the page is in view and otherwise only to Show,
 * which saves the request until the player comes to look.
 */
#include "core/signals/signal_bus.h"
#include "engine/runtime/waits.h"
#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/button.h"
#include "engine/stage/tweens/tween.h"
#include "framework/log/qtr_logger.h"
#include "game/lobby/league/battery_count.h"
#include "game/meta/league/countdown.h"
#include "game/meta/league/league_look.h"
#include "game/meta/league/multiplier_table.h"
#include "game/shell/models/league_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/league_signals.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/systems/fetch_league.h"
#include "game/systems/league_system.h"

namespace Glintara::Views::League {

using namespace Engine;
using namespace std::chrono_literals;
using Data::ELeague;
using Data::LeagueModel;
using Pennoro::Core::Signals::SignalBus;

namespace {

/// The player's league, or what it takes to be in one.
class LeagueView final : public Component {
 protected:
  void OnStart() override {
    Show();
    // The table belongs to another league now. It is fetched at once when the page is in view.
    const auto update = [this] { _is_in_view ? void(Open()) : Show(); };
    UntilDestroyed() += SignalBus::Get<Config::LeagueClosedSignal>().AddListener(update);
    UntilDestroyed() += SignalBus::Get<Config::LeagueEndedSignal>().AddListener(update);
    UntilDestroyed() += SignalBus::Get<Config::LeagueInfoUpdatedSignal>().AddListener(update);
    UntilDestroyed() += SignalBus::Get<Config::UserJoinedLeagueSignal>().AddListener(update);
    UntilDestroyed() += SignalBus::Get<Config::LobbyPageChangeStartSignal>().AddListener(
        [this](Config::LobbyPage page) {
          // Set before Open and kept afterwards, as the league listeners above use it to choose
          // between fetching and only showing.
          _is_in_view = page == Config::LobbyPage::League;
          if (_is_in_view) Open();
        });
    UntilDestroyed() += _rankings->OnClickUntilDone([] {
      Systems::LeagueSystem::ShowLeagueRankings(true);
      // The button stays busy for this second, so a quick second tap doesn't ask for the rankings
      // again.
      return Delay(1s);
    });
  }

  /// Updates the page when the time has come at which closed leagues open.
  void OnUpdate() override {
    // Asking for the active face first keeps Show from running in every frame: once it has changed
    // the face, this is false.
    if (_closed->IsActive() && !LeagueModel::Current().IsLeagueClosed()) Show();
  }

 private:
  void Show() {
    Object& face = Face();
    // Fades in only when the face changes. Open calls Show twice, and news can come at any moment;
    // the page would flicker if each call began a fade.
    if (!face.IsActive()) {
      for (Object* one : {&*_league, &*_closed, &*_invitation, &*_far_away}) {
        one->SetActive(one == &face);
      }
      auto& group = *Owner().Get<CanvasGroup>();
      group.SetAlpha(0);
      _fade = Tween::Fade(group, 1, 0.25s);
    }
    if (_league->IsActive()) ShowLeague();
    if (_closed->IsActive()) _opens_in->Run(LeagueModel::Current().LeagueActivationTime());
  }

  // The order decides: a player in a league sees it even while leagues are closed, and a closed
  // time hides both the invitation and the far away face.
  Object& Face() const {
    const auto& league = LeagueModel::Current();
    if (league.UserLeague() != ELeague::None) return *_league;
    if (league.IsLeagueClosed()) return *_closed;
    const bool can_join = Data::UserDataModel::Current().HasFinishedAllEpisodes();
    return can_join ? *_invitation : *_far_away;
  }

  void ShowLeague() {
    const auto& league = LeagueModel::Current();
    const LeagueLook& look = LookOf(league.UserLeague());
    _badge->SetPicture(look.Badge);
    _plaque->SetPicture(look.Plaque);
    _name->SetKey(look.Name);
    _ends_in->Run(league.ActiveUntil());
    _multipliers->Show();
    // Before the table is fetched there may be no row; then the number is left as it is instead of
    // dropping to zero.
    if (const auto* row = league.Leaderboard().LocalUserData()) _batteries->Show(row->BatteryCount);
  }

  /// Fetches the league's table, which has the number of the player's batteries.
  Task<> Open() {
    // Shows what is already known, so the page doesn't wait for the server.
    Show();
    // Only a player in a league has a table to fetch.
    if (!_league->IsActive()) co_return;
    // After a failed fetch the page keeps what the first Show has put there.
    if (!co_await Systems::FetchLeagueLeaderboard()) co_return;
    // Now the row can be there, and the batteries count up to it.
    Show();
    if (!LeagueModel::Current().Leaderboard().LocalUserData()) {
      Qtr::Systems::Logging::QtrLogger::Warn("[League]::User Leaderboard data is null!");
    }
  }

  Ref<Object> _league = Child("League");
  Ref<Object> _closed = Child("Closed");
  Ref<Object> _invitation = Child("Invitation");
  Ref<Object> _far_away = Child("FarAway");

  Ref<Image> _badge = Child("Badge");
  Ref<Image> _plaque = Child("Plaque");
  Ref<Text> _name = Child("Name");
  Ref<BatteryCount> _batteries = Child("Batteries");
  Ref<Countdown> _ends_in = Child("EndsIn");
  Ref<MultiplierTable> _multipliers = Child("Multipliers");
  Ref<Button> _rankings = Child("Rankings");
  Ref<Countdown> _opens_in = Child("OpensIn");

  bool _is_in_view = false;
  Handle _fade;
};

const LayoutTag<LeagueView> Tag("LeagueView");

}  // namespace

}  // namespace Glintara::Views::League
