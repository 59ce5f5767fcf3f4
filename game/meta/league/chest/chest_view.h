#pragma once

#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/particles/particles.h"
#include "engine/stage/tweens/tween.h"
#include "game/protocol/web/league_records.h"

namespace Glintara::Views::League {

/// The chest that a player has won in a league.
class ChestView final : public Engine::Component {
 public:
  void Show(Data::EChestType chest);

  // The animations of the chest, in their order.

  /// From above, with a thud.
  Engine::Tween DropIn();
  /// Shakes now and then, until something else happens to it.
  void Lure();
  /// The chest moves aside for the gifts, and trembles.
  Engine::Tween StepBack();
  /// The lid jumps, once for each gift.
  Engine::Tween Open();
  Engine::Tween Leave();

  /// Where gifts come out.
  Engine::Vector2 Mouth() const { return _mouth->Position(); }

 private:
  void Land();
  void SetOpen(bool is_open);
  void Burst();

  Engine::Ref<Engine::Object> _chest = Child("Chest");
  Engine::Ref<Engine::Image> _closed = Child("Closed");
  Engine::Ref<Engine::Object> _open = Child("Open");
  Engine::Ref<Engine::Image> _lid = Child("Lid");
  Engine::Ref<Engine::Image> _box = Child("Box");
  Engine::Ref<Engine::Object> _mouth = Child("Mouth");
  Engine::Ref<Engine::Image> _light = Child("Light");  // shines out of the open chest
  Engine::Ref<Engine::Particles> _dust = Child("Dust");
  Engine::Ref<Engine::Particles> _sparks = Child("Sparks");
  Engine::Handle _luring;
};

}  // namespace Glintara::Views::League
