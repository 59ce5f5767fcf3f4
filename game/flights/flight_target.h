#pragma once

#include <string_view>

#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/particles/particles.h"
#include "engine/stage/tweens/tween.h"
#include "framework/screens/popup_base.h"
#include "game/shell/signals/player_signals.h"

namespace Glintara::Views {

/// The place of the player's coins, trophies or boosters: `<Flights of="Coin"/>`. What the player
/// wins flies here after a `PlayCurrencyAnimationSignal` or `PlayBoosterAnimationSignal`: above the
/// popup that it comes from and its veil, but below one that opens meanwhile. When there are
/// several such places, the newest is used, because a popup covers the scene.
class FlightTarget final : public Engine::Component {
 public:
  /// Null when none is in view.
  static const FlightTarget* NewestOf(EEffectType type);

 protected:
  void Bind(Engine::Fields& fields) override;
  void OnEnable() override;
  void OnUpdate() override;
  void OnDisable() override;

 private:
  /// Lets coins and the like fly here. Each that lands can be felt, and makes the counter grow.
  void Collect(Engine::Vector2 from);
  void Land();
  void Fly(std::string_view picture, Engine::Vector2 from, std::function<void()> on_landing = {});

  EEffectType _of = EEffectType::Coin;
  Engine::Ref<Engine::Particles> _flights;
  int _in_the_air = 0;
  /// The popup that the last flight comes from.
  Engine::Ref<Qtr::Popups::PopupBase> _origin;
};

/// The thing itself flies to the player's boosters, and is gone there.
Engine::Tween FlyToBoosters(Engine::Object& thing);

}  // namespace Glintara::Views
