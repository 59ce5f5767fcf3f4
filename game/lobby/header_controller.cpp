#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "framework/display/text_utils.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/player_signals.h"
#include "game/shell/systems/user_ui_system.h"

namespace Glintara::Views::Lobby {

using namespace Engine;
using Pennoro::Core::Signals::SignalBus;

namespace {

/// The player's name, trophies and coins.
class HeaderController final : public Component {
 protected:
  void Bind(Fields& fields) override {
    fields.Child("Name", _name);
    fields.Child("Trophies", _trophies);
    fields.Child("Coins", _coins);
  }

  void OnEnable() override {
    _name->SetText(Qtr::Utils::TextUtils::GetShortName(Data::UserDataModel::Current().Name()));
    ShowCounters();
    UntilDisabled() += SignalBus::Get<Config::UserUIChangeSignal>().AddListener(
        [this](EEffectType) { ShowCounters(); });
  }

 private:
  void ShowCounters() {
    const auto& shown = Systems::UserUISystem::Current();
    _trophies->SetText(Qorvel::Core::ToText(shown.Trophy()));
    _coins->SetText(Qorvel::Core::ToText(shown.Coin()));
  }

  Ref<Text> _name;
  Ref<Text> _trophies;
  Ref<Text> _coins;
};

const LayoutTag<HeaderController> Tag("HeaderController");

}  // namespace

}  // namespace Glintara::Views::Lobby
