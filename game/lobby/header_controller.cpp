#include "core/signals/signal_bus.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/button.h"
#include "framework/display/text_utils.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/lobby_signals.h"

namespace Glintara::Views::Lobby {

using namespace Engine;
using Pennoro::Core::Signals::SignalBus;

namespace {

/// The player's name beside what they own, and the way to more of it.
class HeaderController final : public Component {
 protected:
  void Bind(Fields& fields) override {
    fields.Child("Name", _name);
    fields.Child("Shop", _shop);
  }

  void OnEnable() override {
    _name->SetText(Qtr::Utils::TextUtils::GetShortName(Data::UserDataModel::Current().Name()));
    UntilDisabled() += _shop->OnClick(
        [] { SignalBus::Get<Config::LobbyPageChangeStartSignal>().Emit(Config::LobbyPage::Shop); });
  }

 private:
  Ref<Text> _name;
  Ref<Button> _shop;
};

const LayoutTag<HeaderController> Tag("HeaderController");

}  // namespace

}  // namespace Glintara::Views::Lobby
