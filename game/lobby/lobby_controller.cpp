#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/button.h"
#include "framework/screens/scene_loading_system.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/shell/signals/scene_signals.h"
#include "game/shell/systems/challenge_system.h"

namespace Glintara::Views::Lobby {

using namespace Engine;
using Pennoro::Core::Signals::SignalBus;
using Qtr::Systems::SceneLoading::SceneLoadingSystem;

namespace {

/// Where players are between their duels.
class LobbyController final : public Component {
 protected:
  void Bind(Fields& fields) override {
    fields.Child("Play", _play);
    fields.Child("Book", _book);
  }

  void OnCreate() override {
    Systems::ChallengeSystem::Current().ResetChallengeGame();
    _play->SetInteractable(false);
  }

  void OnEnable() override {
    _book->SetPicture(
        Qorvel::Core::Format("book_{0}", Data::UserDataModel::Current().EpisodeIndex()));
    UntilDisabled() += _play->OnClick([this] {
      _play->SetInteractable(false);
      SignalBus::Get<Config::ChangeSceneSignal>().Emit("MatchMakeScene");
    });
    UntilDisabled() +=
        SceneLoadingSystem::Current().OnSceneTransitionCompleted([this](const std::string& scene) {
          if (scene.ends_with("LobbyScene")) EnablePlay();  // also that of new players
        });
  }

 private:
  void EnablePlay() {
    _play->SetInteractable(true);
    SignalBus::Get<Config::LobbyTasksCompleteSignal>().Emit();
  }

  Ref<Button> _play;
  Ref<Image> _book;
};

const LayoutTag<LobbyController> Tag("LobbyController");

}  // namespace

}  // namespace Glintara::Views::Lobby
