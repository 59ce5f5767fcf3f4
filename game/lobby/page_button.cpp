/*
 * Sends the player to the lobby page named in the layout. Bind reads the page and the coin mark,
 * OnEnable ties the button's click to a handler, and the handler emits the page on the signal bus.
 * The page change itself is left to whoever listens.
 */
#include "core/signals/signal_bus.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/touch/button.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/tracking/purchase_tracking_helper.h"

namespace Glintara::Views::Lobby {

using namespace Engine;
using Config::LobbyPage;
using Tracking::PurchaseTrackingHelper::PurchaseCallDomain;

namespace {

/// Leads to another page of the lobby: `<Button with="PageButton" page="Friends"/>`.
class PageButton final : public Component {
 protected:
  void Bind(Fields& fields) override {
    fields.Value("page", _page,
                 {{"Shop", LobbyPage::Shop},
                  {"Boosters", LobbyPage::Boosters},
                  {"Play", LobbyPage::Play},
                  {"League", LobbyPage::League},
                  {"Friends", LobbyPage::Friends}});
    fields.Value("with-coins", _is_with_coins);
  }

  void OnEnable() override {
    UntilDisabled() += Owner().Get<Button>()->OnClick([this] {
      // The purchase origin is set before the signal goes out, so listeners that react to the page
      // already find it. For the other pages this handler leaves it as it was.
      if (_page == LobbyPage::Shop) {
        SetCallDomain(_is_with_coins ? PurchaseCallDomain::CoinWidget : PurchaseCallDomain::Store);
      } else if (_page == LobbyPage::Boosters) {
        SetCallDomain(PurchaseCallDomain::BoostersLobby);
      }
      Pennoro::Core::Signals::SignalBus::Get<Config::LobbyPageChangeStartSignal>().Emit(_page);
    });
  }

 private:
  LobbyPage _page = LobbyPage::Play;
  bool _is_with_coins = false;
};

const LayoutTag<PageButton> Tag("PageButton");

}  // namespace

}  // namespace Glintara::Views::Lobby
