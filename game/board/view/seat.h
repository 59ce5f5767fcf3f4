#pragma once

#include "engine/stage/objects/object.h"
#include "engine/stage/objects/ref.h"

namespace Glintara::Views::Game {

/// Where a player's score and boosters are seen: things fly there from the board, and to it from
/// there.
struct Seat {
  Engine::Ref<const Engine::Object> Score;
  Engine::Ref<const Engine::Object> AttackBooster;
  Engine::Ref<const Engine::Object> ScoreBooster;
  Engine::Ref<const Engine::Object> DefenceBooster;
};

}  // namespace Glintara::Views::Game
