#pragma once

#include "engine/runtime/clock.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/objects/template.h"

namespace Glintara::Views::Game {

/// The rounds of a match in a row: played, running, and to come. A sign takes their place when the
/// match has to be played off.
class RoundsController final : public Engine::Component {
 public:
  /// `current` counts from 0.
  void Show(int current, int total);
  /// The signs of the rounds appear one after the other, the first one after `delay`.
  void Enter(Engine::Seconds delay);
  /// The sign of the round that runs, or of the tie-break.
  const Engine::Object& Current() const;

 private:
  Engine::Ref<Engine::Object> _row = Child("Row");
  Engine::Ref<Engine::Object> _tie_breaker = Child("TieBreaker");
  Engine::Template _round = Child("Round");
  int _shown = -1;
};

}  // namespace Glintara::Views::Game
