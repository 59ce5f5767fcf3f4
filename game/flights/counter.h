#pragma once

#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "game/shell/signals/player_signals.h"

namespace Glintara::Views {

/// Shows how many coins or trophies the player has: `<CoinCounter/>`, `<TrophyCounter/>`. It grows,
/// and hops, as others arrive.
class Counter final : public Engine::Component {
 protected:
  void Bind(Engine::Fields& fields) override;
  void OnEnable() override;

 private:
  std::string CountText() const;
  void Follow();

  EEffectType _of = EEffectType::Coin;
  Engine::Ref<Engine::Object> _icon;
  Engine::Ref<Engine::Text> _count;
  Engine::Handle _hop;
};

}  // namespace Glintara::Views
