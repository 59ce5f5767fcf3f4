#pragma once

#include <string_view>

#include "engine/stage/graphics/sprite.h"
#include "engine/stage/objects/pool.h"
#include "engine/stage/objects/ref.h"

namespace Glintara::Views::Game {

class BoardEffects;

/// A picture above the items, which an animation moves. It disappears when this object is
/// destroyed.
class Prop {
 public:
  Prop(BoardEffects& effects, Engine::Sprite& sprite) : _effects(effects), _sprite(sprite) {}
  Prop(Prop&& other) noexcept;
  ~Prop() { Hide(); }

  Engine::Object& operator*() const { return _sprite->Owner(); }
  Engine::Object* operator->() const { return &**this; }
  Engine::Sprite& Picture() const { return *_sprite; }

  void Hide();

 private:
  Engine::Ref<BoardEffects> _effects;
  Engine::Ref<Engine::Sprite> _sprite;
};

}  // namespace Glintara::Views::Game
