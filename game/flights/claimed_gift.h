#pragma once

#include <string>

#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/particles/particles.h"
#include "engine/stage/tweens/tween.h"
#include "game/match3/moves/booster_type_fwd.h"
#include "game/shell/signals/player_signals.h"

namespace Glintara::Views {

/// A gift as its popup shows it.
struct Gift {
  EEffectType Type{};  // coins, the streak, or boosters
  Core::Match3::EBoosterType Booster{};
  std::string Count;      // "+3"
  Engine::Vector2 Place;  // in the world
  Engine::Vector2 Size;
};

/// Boosters come in a box, which tells their kind.
std::string PictureOf(const Gift& gift);

/// A claimed gift, which flies to its place on the screen.
class ClaimedGift final : public Engine::Component {
 public:
  void Show(const Gift& gift);

  // The steps of the way.

  Engine::Tween JumpTo(Engine::Vector2 place);
  /// Boosters come in a box, which bursts. Of others, nothing happens.
  Engine::Tween Open();
  Engine::Tween FlyOff();

 private:
  void Burst();

  EEffectType _type{};
  std::string _booster;  // its picture
  Engine::Ref<Engine::Image> _icon = Child("Icon");
  Engine::Ref<Engine::Text> _count = Child("Count");
  Engine::Ref<Engine::Particles> _effects = Child("Effects");
};

}  // namespace Glintara::Views
