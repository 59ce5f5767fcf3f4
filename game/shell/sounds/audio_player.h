#pragma once

#include "engine/runtime/clock.h"
#include "engine/runtime/lifetime.h"
#include "engine/runtime/task.h"
#include "game/shell/sounds/sound_type.h"

/// The functions with which all screens play sounds. Without an `AudioSystem`, as in most tests,
/// they do nothing.
namespace Glintara::Systems::Audio::AudioPlayer {

void PlaySfx(SoundType sound);
/// The same, until the handle ends it.
Engine::Handle StartSfx(SoundType sound);
/// After so much game time.
Engine::Task<> PlayOneShotSoundWithDelay(Engine::Seconds delay, SoundType sound);

/// In place of other music. For the lobby it is `BackgroundMusic`, which has two themes and goes on
/// when it is asked for again.
void PlayMusic(SoundType music);
void StopMusic();

}  // namespace Glintara::Systems::Audio::AudioPlayer
