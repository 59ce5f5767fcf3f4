#pragma once

#include <optional>

#include "engine/runtime/clock.h"
#include "engine/runtime/task.h"
#include "engine/stage/objects/ref.h"
#include "game/duel/game_manager.h"

namespace Glintara::Views::Game {

/// The time of a turn. Real time may stand still while a phone sleeps: whoever comes back has the
/// match loaded anew, with the time that the server has left for them.
class TurnClock {
 public:
  /// Goes on with the turn in which the match was loaded.
  explicit TurnClock(const Data::GameManager& match)
      : _match(match), _turn_ends_at(match.TurnEndsAt()) {}
  ~TurnClock() { _life.End(); }
  TurnClock(const TurnClock&) = delete;

  void Start(Engine::Seconds time);
  /// Stops the clock for this time, while a booster plays.
  void Pause(Engine::Seconds time);

  /// Below 0 when the time is over.
  Engine::Seconds Remaining() const;
  /// In the tutorial, nobody has to hurry.
  bool IsTimeUp() const { return !_match.InTutorial() && Remaining() <= Engine::Seconds{0}; }

 private:
  Engine::Task<> TellOfPause(Engine::Seconds time);

  const Data::GameManager& _match;
  std::optional<Engine::Seconds> _turn_ends_at;
  Engine::Seconds _stands_until{0};
  Engine::Life _life = Engine::Life::Begin();
};

}  // namespace Glintara::Views::Game
