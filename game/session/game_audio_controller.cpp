/*
 * Turns what happens in a match into sounds and vibrations. Board animations arrive through the
 * subscription made in OnStart, and Play looks up their effect. The two methods that follow the
 * turn and the boosters are given the present state again and again; they compare it with the
 * state stored by the last call and react to changes.
 */
#include "game/session/game_audio_controller.h"

#include <utility>

#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tween.h"
#include "game/shell/sounds/audio_player.h"
#include "game/shell/sounds/haptic_player.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;
using Common::HapticPlayer::PlayHaptic;
using Systems::Audio::SoundType;
using Systems::Audio::AudioPlayer::PlaySfx;

const LayoutTag<GameAudioController> Tag("GameAudioController");

void GameAudioController::OnStart() {
  UntilDestroyed() +=
      _board->OnAnimationStarted([this](BoardAnimation animation) { Play(animation); });
  Tween::After(0.5s, [] {
    Systems::Audio::AudioPlayer::PlayMusic(SoundType::BoardMusic);
  }).LinkTo(*this);
}

GameAudioController::Effect GameAudioController::EffectOf(BoardAnimation animation) {
  using enum BoardAnimation;
  constexpr auto Felt = HapticPreset::RigidImpact;
  switch (animation) {
    case ValidSwipe:
    case InvalidSwipe:
      return {SoundType::Move};
    // A match has no sound here, because Play leaves that to PlayMatch, which holds back quick
    // repeats.
    case Match:
    case Impact:
      return {{}, Felt};
    case Merge:
      return {SoundType::PowerUpCreate, Felt};
    case Blast:
      return {SoundType::CorrectMatch};
    case Shuffle:
    case IvyGrowth:
      return {SoundType::Shuffle};
    case Bomb:
      return {SoundType::Bomb, Felt};
    case Rocket:
      return {SoundType::Rocket, Felt};
    case Propeller:
      return {SoundType::Propeller, Felt};
    case SuperStone:
      return {SoundType::SuperStone, Felt};
    case HeavyImpact:
      return {{}, HapticPreset::HeavyImpact};
    case AttackFlight:
      return {SoundType::Propeller};
    case MineSplit:
    case RivalBooster:
      return {SoundType::BoosterUse};
    case AttackLanding:
      return {SoundType::Bomb};
    case Block:
      return {SoundType::BoosterReady};
  }
}

void GameAudioController::Play(BoardAnimation animation) {
  const auto [sound, impulse] = EffectOf(animation);
  if (impulse) PlayHaptic(*impulse);
  if (sound) PlaySfx(*sound);
  // An invalid swipe is heard twice: once from its effect above, and again 0.17 s later.
  if (animation == BoardAnimation::InvalidSwipe) {
    Tween::After(0.17s, [] { PlaySfx(SoundType::Move); }).LinkTo(*this);
  }
  if (animation == BoardAnimation::Match || animation == BoardAnimation::Merge) PlayMatch();
}

void GameAudioController::PlayMatch() {
  constexpr Seconds BetweenMatches{0.5};
  const Seconds now = Clock::Current().Time();
  // A negative time means that there was no match yet, so the first is heard even at time 0.
  // Silent matches don't move the stored time: of matches at 0, 0.3 and 0.6 s, the first and the
  // third are heard.
  if (_last_match >= 0s && now - _last_match < BetweenMatches) return;
  _last_match = now;
  PlaySfx(SoundType::CorrectMatch);
}

void GameAudioController::PlayTurnStart() {
  PlaySfx(SoundType::YourTurn);
  PlayHaptic(HapticPulse{0.55f, 1, 0.25s});
}

void GameAudioController::FollowTurn(bool is_my_turn, Seconds left) {
  constexpr Seconds LastSeconds{5};
  // The exchange gives the previous value, so the end is heard once, when the turn passes from the
  // player.
  if (std::exchange(_is_my_turn, is_my_turn) && !is_my_turn) {
    Tween::After(0.1s, [] { PlaySfx(SoundType::TurnEnd); }).LinkTo(*this);
  }
  // Exactly 5 s left counts as late, but 0 doesn't, so the countdown ends when the time is up.
  const bool is_late = is_my_turn && 0s < left && left <= LastSeconds;
  // Without this return, the countdown would start anew on each call.
  if (std::exchange(_is_counting_down, is_late) == is_late) return;
  _countdown =
      is_late ? Systems::Audio::AudioPlayer::StartSfx(SoundType::TurnEndFiveSec) : Handle();
}

void GameAudioController::FollowBoosters(const Data::PlayerBoosters& boosters) {
  const bool can_attack = boosters.CanUse(boosters.Selected().Attack);
  const bool can_score = boosters.CanUse(boosters.Selected().Score);
  // Two boosters that become ready together make one sound. A booster that has been used can be
  // heard again, since both flags are stored on every call.
  const bool is_new = (can_attack && !_is_attack_ready) || (can_score && !_is_score_booster_ready);
  _is_attack_ready = can_attack;
  _is_score_booster_ready = can_score;
  if (is_new) PlaySfx(SoundType::BoosterReady);
}

}  // namespace Glintara::Views::Game
