#pragma once

#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/particles/particles.h"
#include "engine/stage/tweens/tween.h"
#include "game/shell/models/league_records.h"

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

 protected:
  void Bind(Engine::Fields& fields) override;

 private:
  void Land();
  void SetOpen(bool is_open);
  void Burst();

  Engine::Ref<Engine::Object> _chest;
  Engine::Ref<Engine::Image> _closed;
  Engine::Ref<Engine::Object> _open;
  Engine::Ref<Engine::Image> _lid;
  Engine::Ref<Engine::Image> _box;
  Engine::Ref<Engine::Object> _mouth;
  Engine::Ref<Engine::Image> _light;  // shines out of the open chest
  Engine::Ref<Engine::Particles> _dust;
  Engine::Ref<Engine::Particles> _sparks;
  Engine::Handle _luring;
};

}  // namespace Glintara::Views::League
