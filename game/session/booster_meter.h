#pragma once

#include <functional>
#include <utility>

#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/particles/particles.h"
#include "engine/stage/touch/button.h"
#include "engine/stage/tweens/tween.h"
#include "game/match3/moves/booster_type_fwd.h"
#include "game/session/running_light.h"

namespace Glintara::Views::Game {

/// A booster that a player has brought, and how many stones its meter has. Lights up when it can be
/// used.
class BoosterMeter final : public Engine::Component {
 public:
  /// When `is_at_rest` is true, the stones aren't counted, and the meter never lights up.
  void Show(Core::Match3::EBoosterType booster, int collected, int size, bool is_at_rest);

  /// The object to which the stones fly.
  Engine::Object& Meter() const { return _fill->Owner(); }
  /// Flashes when a stone has arrived.
  void Flash();

  /// The player has chosen it, and it waits for its moment.
  bool IsTakenUp() const { return _is_taken_up; }
  void SetTakenUp(bool is_taken_up);

  /// Only for the player's own boosters, which are buttons.
  Engine::Handle OnClick(std::function<void()> action) {
    return Owner().Get<Engine::Button>()->OnClick(std::move(action));
  }

 protected:
  void Bind(Engine::Fields& fields) override;

 private:
  void LightUp();
  void MoveIcon();
  /// Covers the meter of a shield with metal while the shield is ready.
  void Armour();

  Engine::Ref<Engine::Image> _icon = Child("Icon");
  Engine::Ref<Engine::Image> _fill = Child("Fill");
  Engine::Ref<Engine::Text> _count = Child("Count");
  Engine::Ref<Engine::Image> _light;
  Engine::Ref<RunningLight> _border;
  Engine::Ref<Engine::Image> _metal;
  Engine::Ref<Engine::Object> _edge;  // of the metal, while it comes and goes
  Engine::Ref<Engine::Particles> _sparks;

  bool _is_full = false;
  bool _is_taken_up = false;
  Engine::Handle _motion;  // of the icon
};

}  // namespace Glintara::Views::Game
