/*
 * Shows the player's trophies against the goal of the current episode, as text and as a bar.
 * SetTrophyBar redraws all of it from the two shared models, and runs again whenever user info,
 * language or the loaded episodes may have changed. A tap goes to ShowEpisodes, which fetches
 * missing episodes before it opens the popup.
 */
#include <algorithm>
#include <cstddef>

#include "core/signals/signal_bus.h"
#include "core/tasks/task_timeouts.h"
#include "core/text/text.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/particles/particles.h"
#include "engine/stage/touch/button.h"
#include "engine/stage/tweens/tween.h"
#include "engine/storage/texts.h"
#include "framework/display/text_utils.h"
#include "framework/screens/popup_system.h"
#include "game/lobby/episode_name.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/shell/signals/player_signals.h"
#include "game/start/fetch_tasks.h"

namespace Glintara::Views::Lobby {

using namespace Engine;
using namespace std::chrono_literals;
using Pennoro::Core::Signals::SignalBus;
using Qorvel::Core::Tasks::QTaskExtensions::EndsWithin;
using Qtr::Utils::TextUtils::FormatCount;

namespace {

/// The player's episode, and how far it is to the next one. A tap shows them all.
class PlayPanel final : public Component {
 protected:
  // The normal length has to be measured before SetTrophyBar stretches the bar, as every later
  // width is worked out from it.
  void OnCreate() override { _full_length = _fill->Owner().Size().x; }

  void OnEnable() override {
    SetTrophyBar();
    UntilDisabled() += SignalBus::Get<Config::UserInfoChangeResponseSignal>().AddListener(
        [this](const auto&) { SetTrophyBar(); });
    UntilDisabled() += Texts::Current().OnLanguageChanged([this] { SetTrophyBar(); });
    UntilDisabled() += SignalBus::Get<Config::ShowBookTransitionCompleteSignal>().AddListener(
        [this] { Celebrate(); });
    UntilDisabled() += Owner().Get<Button>()->OnClickUntilDone([this] { return ShowEpisodes(); });
  }

 private:
  Task<> ShowEpisodes() {
    if (!Data::EpisodesModel::Current().IsLoaded()) {  // loading has failed at the login
      // The fetch is given three seconds. SetTrophyBar asks IsLoaded again, so it copes with
      // either outcome.
      co_await EndsWithin(Tasks::GetEpisodesTask::Execute(), 3s);
      SetTrophyBar();
    }
    co_await Qtr::Popups::PopupSystem::Current().ShowPopup<Qtr::Popups::PopupBase>(
        "Popup - Episodes");
  }

  void SetTrophyBar() {
    const auto& episodes = Data::EpisodesModel::Current();
    const auto& user = Data::UserDataModel::Current();
    // Without episodes there is no goal and no name to look up, so the bar is emptied and the
    // texts stay as they were.
    if (!episodes.IsLoaded()) return _fill->SetFillAmount(0);

    const int episode = user.EpisodeIndex();
    // The goal is the first trophy past the episode: an upper bound of 99 gives 100. The last
    // episode has no next one and keeps its bound.
    const int goal = episodes.GetEpisodeTrophyUpper(episode) +
                     (episode < Data::EpisodesModel::LastEpisode ? 1 : 0);
    _episode->SetText(EpisodeName(episodes.Episodes()[static_cast<std::size_t>(episode)]));
    _progress->SetText(
        Qorvel::Core::Format("{0} / {1}", FormatCount(user.Trophy()), FormatCount(goal)));
    // A goal of zero gives an empty bar instead of a division by zero.
    const float part =
        goal > 0 ? std::max(static_cast<float>(user.Trophy()) / static_cast<float>(goal), 0.0f) : 0;
    // With more trophies than the goal, the bar becomes longer than usual.
    _fill->SetFillAmount(std::min(part, 1.0f));
    // 150 trophies of 100 give a part of 1.5: the fill stops at 1 and the width becomes 1.5 times
    // _full_length. Starting from _full_length, not from the present width, keeps repeated calls
    // from adding up.
    _fill->Owner().SetSize({_full_length * std::max(part, 1.0f), _fill->Owner().Size().y});
  }

  /// A new episode begins.
  void Celebrate() {
    Tween::PunchScale(Owner(), {0.04f, 0.12f}, 0.4s);
    _effects->Emit(Owner(), {.picture = "fx_spark",
                             .count = 22,
                             .over = 0.3s,
                             .life = 0.9s,
                             .fade = 0.3s,
                             .size = {36, 80},
                             .end_size = 0,
                             .area = Owner().Size(),
                             .distance = {60, 200},
                             .fall = 80});
  }

  Ref<Text> _episode = Child("Episode");
  Ref<Text> _progress = Child("Progress");
  Ref<Image> _fill = Child("Fill");
  Ref<Particles> _effects = Child("Effects");
  float _full_length = 0;
};

const LayoutTag<PlayPanel> Tag("PlayPanel");

}  // namespace

}  // namespace Glintara::Views::Lobby
