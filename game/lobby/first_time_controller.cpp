/*
 * Runs the lobby for new players: fills in the trophy goal, shows the Play panel after a short
 * delay, and lets the guides talk meanwhile. The talk goes on in a coroutine, so the button works
 * long before it ends. Pressing it prepares one of two kinds of tutorial session, then asks for
 * the scene that goes with it.
 */
#include <array>

#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/runtime/waits.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/button.h"
#include "engine/stage/tweens/tween.h"
#include "game/duel/game_manager.h"
#include "game/lobby/table_talk.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/scene_signals.h"
#include "game/shell/sounds/audio_player.h"
#include "game/tracking/session_tracking.h"

namespace Glintara::Views::Lobby {

using namespace Engine;
using namespace std::chrono_literals;
using namespace Systems::Audio;

namespace {

constexpr std::array Arrival{Line{Guide::Girl, "Talk/arrival_girl"},
                             Line{Guide::Boy, "Talk/arrival_boy"}};

/// The lobby of new players: the friends welcome them, and there is nothing but to play.
class FirstTimeController final : public Component {
 protected:
  void Bind(Fields&) override { _talk = Owner().Get<TableTalk>(); }

  void OnStart() override {
    Tracking::TutorialLobbyTrackingHelper::Start();
    const auto& episodes = Data::EpisodesModel::Current();
    _goal->SetActive(episodes.IsLoaded());
    if (episodes.IsLoaded()) {
      // An upper bound of 99 for episode 0 reads "0 / 100". Without the episodes there is no
      // number to show, so the goal is hidden.
      _trophies->SetText(Qorvel::Core::Format("0 / {0}", episodes.GetEpisodeTrophyUpper(0) + 1));
    }
    // Not awaited, so OnStart returns while the welcome runs on over the following seconds.
    ShowThePlayerIn();
  }

 private:
  /// Shows the Play button soon, so that players needn't wait until the friends have finished.
  Task<> ShowThePlayerIn() {
    co_await Delay(0.25s);
    AudioPlayer::PlayMusic(SoundType::BackgroundMusic);
    ShowPlayPanel();
    // Connected before the talk is awaited; after it, the button would do nothing until the guides
    // had finished.
    _clicks = _play->OnClick([this] { Play(); });
    co_await _talk->Hold(Arrival);
    _talk->Say({Guide::Bird, "Talk/arrival_bird"});
    co_await Delay(5s);
    ShakePlayPanel(12, 0.1f);  // whoever still hesitates sees where it goes on
  }

  /// It drops in with a tremble, and light spreads behind it.
  void ShowPlayPanel() {
    _panel->SetActive(true);
    ShakePlayPanel(6, 0.05f);
    const Vector2 size = _belt->Owner().Size();
    // The belt begins at 40 percent of its width, such as 400 of 1000, and grows back to the full
    // size, which therefore has to be read first. Its alpha is handled the same way.
    _belt->Owner().SetSize({0.4f * size.x, size.y});
    Tween::Resize(_belt->Owner(), size, 0.25s).SetEase(Ease::OutBack);
    const float alpha = _belt->Alpha();
    _belt->SetAlpha(0);
    Tween::Fade(*_belt, alpha, 0.1s);
  }

  void ShakePlayPanel(float by, float growth) {
    Tween::ShakePosition(*_panel, by, 0.35s);
    Tween::PunchScale(*_panel, {growth, growth}, 0.35s);
  }

  void Play() {
    // A second press during the change of scene must not set up another session.
    _clicks.End();
    Tracking::TutorialLobbyTrackingHelper::Play();
    auto& match = Data::GameManager::Current();
    // The session is set before the scene changes. The scripted tutorial goes straight to the
    // game; the other one takes the player's own data along to matchmaking.
    const bool is_scripted = FirstTimeConfig::IsFirstGroup();
    if (is_scripted) {
      match.SetSessionAsTutorial();
    } else {
      const auto& user = Data::UserDataModel::Current();
      match.SetSessionAsSoftTutorial({.UserId = user.UserId(),
                                      .Name = user.Name(),
                                      .Coins = user.Coins(),
                                      .Trophy = user.Trophy()});
    }
    Pennoro::Core::Signals::SignalBus::Get<Config::ChangeSceneSignal>().Emit(
        is_scripted ? Scenes::Game : Scenes::MatchMake);
  }

  Ref<TableTalk> _talk;
  Ref<Object> _panel = Child("PlayPanel");
  Ref<Image> _belt = Child("Belt");
  Ref<Button> _play = Child("Play");
  Ref<Object> _goal = Child("Goal");
  Ref<Text> _trophies = Child("Trophies");
  Handle _clicks;
};

const LayoutTag<FirstTimeController> Tag("FirstTimeController");

}  // namespace

}  // namespace Glintara::Views::Lobby
