/*
 * Switches the boosters page between its shelves, a sign that they are being fetched, and a part
 * that says they are missing. Opening the page without boosters, or a click on the retry button,
 * starts `Fetch`. When that is over, `Show` decides by the model alone what is visible, so success
 * and failure take the same path.
 */
#include "core/signals/signal_bus.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/touch/button.h"
#include "game/match3/moves/booster_type.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/start/fetch_tasks.h"

namespace Glintara::Views::Lobby {

using namespace Engine;
using Data::BoostersModel;

namespace {

/// The page with all boosters. If they couldn't be loaded at the login, the page tries again each
/// time it is opened, and says why it is empty.
class BoostersPanel final : public Component {
 protected:
  void OnEnable() override {
    Show();
    UntilDisabled() +=
        Pennoro::Core::Signals::SignalBus::Get<Config::LobbyPageChangeStartSignal>().AddListener(
            [this](Config::LobbyPage page) {
              if (page == Config::LobbyPage::Boosters && !HasBoosters()) Fetch();
            });
    UntilDisabled() += _retry->OnClick([this] { Fetch(); });
  }

 private:
  static bool HasBoosters() {
    // Only the attack class is asked: without any of those, the page counts as empty even if there
    // are score boosters.
    return !BoostersModel::Current().GetSortedBoosters(Data::BoosterClass::Attack).empty();
  }

  void Show() {
    _fetching->SetActive(false);
    _shelves->SetActive(HasBoosters());
    _missing->SetActive(!HasBoosters());
  }

  Task<> Fetch() {
    // The active sign doubles as a lock: while a request runs, another click or page change starts
    // no second one. It is set before the wait and released in `Show`.
    if (_fetching->IsActive()) co_return;
    _missing->SetActive(false);
    _fetching->SetActive(true);
    co_await Tasks::GetBoostersTask::Execute();
    Show();
  }

  Ref<Object> _shelves = Child("Shelves");
  Ref<Object> _fetching = Child("Fetching");
  Ref<Object> _missing = Child("Missing");
  Ref<Button> _retry = Child("Retry");
};

const LayoutTag<BoostersPanel> Tag("BoostersPanel");

}  // namespace

}  // namespace Glintara::Views::Lobby
