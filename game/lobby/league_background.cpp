#include "core/signals/signal_bus.h"
#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/tweens/tween.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/lobby_signals.h"

namespace Glintara::Views::Lobby {

using namespace Engine;
using namespace std::chrono_literals;
using Data::UserDataModel;

namespace {

/// Whoever has finished all episodes sees the arena of the leagues. Its lights come on when the
/// lobby has told all its news.
class LeagueBackground final : public Component {
 protected:
  /// Loads the large picture only for players who will see it.
  void OnCreate() override {
    if (UserDataModel::Current().HasFinishedAllEpisodes())
      Owner().Get<Image>()->SetPicture("bg_league");
  }

  void OnEnable() override {
    if (!UserDataModel::Current().HasFinishedAllEpisodes()) return Owner().SetActive(false);
    UntilDisabled() +=
        Pennoro::Core::Signals::SignalBus::Get<Config::LobbyTasksCompleteSignal>().AddListener(
            [this] { LightUp(); });
  }

 private:
  void LightUp() {
    _lights->Owner().SetActive(true);
    _lights->SetAlpha(0);
    Tween::Fade(*_lights, 1, 1.5s);
  }

  Ref<CanvasGroup> _lights = Child("Lights");
};

const LayoutTag<LeagueBackground> Tag("LeagueBackground");

}  // namespace

}  // namespace Glintara::Views::Lobby
