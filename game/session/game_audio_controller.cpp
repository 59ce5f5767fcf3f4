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

std::optional<HapticPreset> GameAudioController::ImpulseOf(BoardAnimation animation) {
  switch (animation) {
    case BoardAnimation::Match:
    case BoardAnimation::Merge:
    case BoardAnimation::Bomb:
    case BoardAnimation::Rocket:
    case BoardAnimation::Propeller:
    case BoardAnimation::SuperStone:
    case BoardAnimation::Impact:
      return HapticPreset::RigidImpact;
    case BoardAnimation::HeavyImpact:
      return HapticPreset::HeavyImpact;
    case BoardAnimation::ValidSwipe:
    case BoardAnimation::InvalidSwipe:
    case BoardAnimation::Blast:
    case BoardAnimation::Shuffle:
    case BoardAnimation::AttackFlight:
    case BoardAnimation::MineSplit:
    case BoardAnimation::AttackLanding:
    case BoardAnimation::IvyGrowth:
    case BoardAnimation::Block:
    case BoardAnimation::RivalBooster:
      break;
  }
  return {};
}

void GameAudioController::Play(BoardAnimation animation) {
  if (const auto impulse = ImpulseOf(animation)) PlayHaptic(*impulse);
  switch (animation) {
    case BoardAnimation::ValidSwipe:
      return PlaySfx(SoundType::Move);
    case BoardAnimation::InvalidSwipe:
      PlaySfx(SoundType::Move);
      Tween::After(0.17s, [] { PlaySfx(SoundType::Move); }).LinkTo(*this);
      return;
    case BoardAnimation::Shuffle:
    case BoardAnimation::IvyGrowth:
      return PlaySfx(SoundType::Shuffle);
    case BoardAnimation::Blast:
      return PlaySfx(SoundType::CorrectMatch);
    case BoardAnimation::Bomb:
      return PlaySfx(SoundType::Bomb);
    case BoardAnimation::Rocket:
      return PlaySfx(SoundType::Rocket);
    case BoardAnimation::Propeller:
      return PlaySfx(SoundType::Propeller);
    case BoardAnimation::SuperStone:
      return PlaySfx(SoundType::SuperStone);
    case BoardAnimation::AttackFlight:
      return PlaySfx(SoundType::Propeller);
    case BoardAnimation::MineSplit:
    case BoardAnimation::RivalBooster:
      return PlaySfx(SoundType::BoosterUse);
    case BoardAnimation::AttackLanding:
      return PlaySfx(SoundType::Bomb);
    case BoardAnimation::Block:
      return PlaySfx(SoundType::BoosterReady);
    case BoardAnimation::Merge:
      PlaySfx(SoundType::PowerUpCreate);
      return PlayMatch();
    case BoardAnimation::Match:
      return PlayMatch();
    case BoardAnimation::Impact:
    case BoardAnimation::HeavyImpact:
      return;
  }
}

void GameAudioController::PlayMatch() {
  constexpr Seconds BetweenMatches{0.5};
  const Seconds now = Clock::Current().Time();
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
  if (std::exchange(_is_my_turn, is_my_turn) && !is_my_turn) {
    Tween::After(0.1s, [] { PlaySfx(SoundType::TurnEnd); }).LinkTo(*this);
  }
  const bool is_late = is_my_turn && 0s < left && left <= LastSeconds;
  if (std::exchange(_is_counting_down, is_late) == is_late) return;
  _countdown =
      is_late ? Systems::Audio::AudioPlayer::StartSfx(SoundType::TurnEndFiveSec) : Handle();
}

void GameAudioController::FollowBoosters(const Data::PlayerBoosters& boosters) {
  const bool can_attack = boosters.CanUse(boosters.Selected().Attack);
  const bool can_score = boosters.CanUse(boosters.Selected().Score);
  const bool is_new = (can_attack && !_is_attack_ready) || (can_score && !_is_score_booster_ready);
  _is_attack_ready = can_attack;
  _is_score_booster_ready = can_score;
  if (is_new) PlaySfx(SoundType::BoosterReady);
}

}  // namespace Glintara::Views::Game
