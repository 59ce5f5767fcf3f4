#include <algorithm>
#include <cmath>

#include "core/signals/signal_bus.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/stage.h"
#include "engine/stage/touch/pages.h"
#include "framework/screens/scene_loading_system.h"
#include "game/lobby/footer.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/shell/signals/scene_signals.h"

namespace Glintara::Views::Lobby {

using namespace Engine;
using Config::LobbyPage;
using Pennoro::Core::Signals::SignalBus;
using Qtr::Systems::SceneLoading::SceneLoadingSystem;

namespace {

/// Turns the pages of the lobby, when the player swipes or a signal asks for a page. The footer
/// moves along. The table by the lagoon is darkened while another page is in view.
class LobbyPages final : public Component {
 protected:
  void OnCreate() override { _darkness = _veil->Alpha(); }

  void OnEnable() override {
    _last_page = PageBeforeLostConnection();
    auto& turn = SignalBus::Get<Config::LobbyPageChangeStartSignal>();
    auto& arrived = SignalBus::Get<Config::LobbyPageChangeCompleteSignal>();
    UntilDisabled() +=
        turn.AddListener([this](LobbyPage page) { _pages->TurnTo(static_cast<int>(page)); });
    UntilDisabled() +=
        _pages->OnSwipe([&turn](int page) { turn.Emit(static_cast<LobbyPage>(page)); });
    UntilDisabled() +=
        _pages->OnArrive([&arrived](int page) { arrived.Emit(static_cast<LobbyPage>(page)); });
  }

  void OnStart() override {
    SignalBus::Get<Config::LobbyPageChangeCompleteSignal>().Emit(LobbyPage::Play);
    if (_last_page == LobbyPage::Play) return;
    SignalBus::Get<Config::LobbyPageChangeStartSignal>().Emit(_last_page);
  }

  void OnLayout() override {
    _footer->Show(_pages->Position());
    const float away = std::abs(_pages->Position() - static_cast<float>(LobbyPage::Play));
    _veil->SetAlpha(_darkness * std::min(1.0f, away));
  }

 private:
  /// After a lost connection the lobby is loaded again, and opens at the same page.
  static LobbyPage PageBeforeLostConnection() {
    const bool was_there = SceneLoadingSystem::Current().CurrentSceneName() == Scenes::Lobby;
    const Object* pages = was_there ? Stage::Current().ActiveScene().Child("Pages") : nullptr;
    return pages ? static_cast<LobbyPage>(pages->Get<Pages>()->Page()) : LobbyPage::Play;
  }

  LobbyPage _last_page = LobbyPage::Play;
  Ref<Pages> _pages = Child("Pages");
  Ref<Footer> _footer = Child("Footer");
  Ref<Image> _veil = Child("Veil");
  float _darkness = 0;
};

const LayoutTag<LobbyPages> Tag("LobbyPages");

}  // namespace

}  // namespace Glintara::Views::Lobby
