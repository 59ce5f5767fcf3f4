#pragma once

#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "framework/screens/popup_base.h"

namespace Glintara::Views::League {

/// "Popup - LeagueWelcome" greets players who have just joined their first league.
class LeagueWelcome final : public Qtr::Popups::PopupBase {
 protected:
  void Bind(Engine::Fields& fields) override;
  void OnEnable() override;

 private:
  Engine::Ref<Engine::Button> _enter;
};

}  // namespace Glintara::Views::League
