#pragma once

#include <cstdint>

#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "framework/screens/popup_base.h"
#include "game/meta/league/multiplier_table.h"
#include "game/protocol/messages/league_responses.h"

namespace Glintara::Views::League {

/// "Popup - MultiplierSave" offers to buy back the multiplier that a lost match has cost.
class SaveMultiplier final : public Qtr::Popups::PopupBase {
 public:
  void SetData(const Network::Socket::Response::SaveMultiplierResponse& offer);

 protected:
  void OnEnable() override;
  void OnStart() override;

 private:
  /// Buys the multiplier back. With too few coins, the shop opens first, and then the player comes
  /// back to the offer.
  Engine::Task<> Save();
  void Decline();
  /// The player has decided.
  void EndOffer();

  std::int64_t _cost = 0;
  Engine::Ref<MultiplierTable> _multipliers = Child("Multipliers");
  Engine::Ref<Engine::Text> _price = Child("Price");
  Engine::Ref<Engine::Button> _save = Child("Save");
  Engine::Ref<Engine::Button> _close = Child("Close");
};

}  // namespace Glintara::Views::League
