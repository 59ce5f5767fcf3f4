#pragma once

#include <optional>

#include "engine/device/haptics.h"
#include "engine/runtime/clock.h"
#include "engine/runtime/lifetime.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "game/board/view/board_animation_controller.h"
#include "game/duel/booster_manager.h"
#include "game/shell/sounds/sound_type.h"

namespace Glintara::Views::Game {

/// Plays the sounds and vibrations of a match.
class GameAudioController final : public Engine::Component {
 public:
  /// How an animation is heard and felt, if it is.
  struct Effect {
    std::optional<Systems::Audio::SoundType> Sound;
    std::optional<Engine::HapticPreset> Impulse = {};
  };
  static Effect EffectOf(BoardAnimation animation);

  void PlayTurnStart();
  /// Plays the last seconds and the end of the player's own turn.
  void FollowTurn(bool is_my_turn, Engine::Seconds left);
  /// Plays when an attack or a score booster has just become ready.
  void FollowBoosters(const Data::PlayerBoosters& boosters);

 protected:
  void OnStart() override;

 private:
  void Play(BoardAnimation animation);
  void PlayMatch();

  Engine::Ref<BoardAnimationController> _board = Child("Board");
  Engine::Seconds _last_match{-1};
  Engine::Handle _countdown;
  bool _is_my_turn = false;
  bool _is_counting_down = false;
  bool _is_attack_ready = false;
  bool _is_score_booster_ready = false;
};

}  // namespace Glintara::Views::Game
