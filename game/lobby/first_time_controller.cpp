#include "core/signals/signal_bus.h"
#include "engine/runtime/waits.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/button.h"
#include "engine/stage/tweens/tween.h"
#include "engine/storage/texts.h"
#include "game/lobby/speech_bubble.h"
#include "game/match3/duel/booster_manager.h"
#include "game/match3/duel/game_manager.h"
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

/// The lobby of new players: the friends welcome them, and then there is nothing but to play.
class FirstTimeController final : public Component {
 protected:
  void Bind(Fields& fields) override {
    fields.Child("BirdInFront", _bird);
    fields.Child("Play", _play);
  }

  void OnStart() override {
    Tracking::TutorialLobbyTrackingHelper::Start();
    Welcome();
  }

 private:
  Task<> Welcome() {
    co_await Delay(0.25s, CancelOnDestroy());
    AudioPlayer::PlayMusic(SoundType::BackgroundMusic);
    _bird->Say(Texts::Current().Get("Lobby/welcome"));
    co_await Delay(0.6s, CancelOnDestroy());
    Object& play = _play->Owner();
    play.SetActive(true);
    play.SetScale(0.6f);
    co_await Tween::Scale(play, 1, 0.3s).SetEase(Ease::OutBack);
    if (IsAlive()) _clicks = _play->OnClick([this] { Play(); });
  }

  void Play() {
    _clicks.End();
    Tracking::TutorialLobbyTrackingHelper::Play();
    auto& match = Data::GameManager::Current();
    const bool is_scripted = FirstTimeConfig::IsFirstGroup();
    if (is_scripted) {
      match.SetSessionAsTutorial();
    } else {
      const auto& user = Data::UserDataModel::Current();
      match.SetSessionAsSoftTutorial({.UserId = user.UserId(), .Name = user.Name()});
    }
    Data::BoosterManager::Current().Update(match.Data());
    Pennoro::Core::Signals::SignalBus::Get<Config::ChangeSceneSignal>().Emit(
        is_scripted ? "GameScene" : "MatchMakeScene");
  }

  Ref<SpeechBubble> _bird;
  Ref<Button> _play;
  Handle _clicks;
};

const LayoutTag<FirstTimeController> Tag("FirstTimeController");

}  // namespace

}  // namespace Glintara::Views::Lobby
