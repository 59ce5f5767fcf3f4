/*
 * Gives a sprite back to the effects at most once: moving from a prop or hiding it leaves null
 * behind, and its destructor then does nothing.
 */
#include "game/board/view/prop.h"

#include <utility>

#include "game/board/view/board_effects.h"

namespace Glintara::Views::Game {

Prop::Prop(Prop&& other) noexcept
    : _effects(other._effects), _sprite(std::exchange(other._sprite, nullptr)) {}

void Prop::Hide() {
  const auto sprite = std::exchange(_sprite, nullptr);
  if (_effects && sprite) _effects->Return(*sprite);
}

}  // namespace Glintara::Views::Game
