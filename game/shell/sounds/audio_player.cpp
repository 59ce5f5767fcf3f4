/*
 * Passes requests for sound to the current AudioSystem, and drops them when there is none.
 */
#include "game/shell/sounds/audio_player.h"

#include "engine/runtime/waits.h"
#include "game/shell/sounds/audio_system.h"

namespace Glintara::Systems::Audio {

void AudioPlayer::PlaySfx(SoundType sound) {
  if (AudioSystem* audio = Engine::current<AudioSystem>) audio->PlaySfx(sound);
}

Engine::Handle AudioPlayer::StartSfx(SoundType sound) {
  AudioSystem* audio = Engine::current<AudioSystem>;
  // Without a system the caller gets an empty handle, which it can keep like any other.
  return audio ? audio->StartSfx(sound) : Engine::Handle();
}

Engine::Task<> AudioPlayer::PlayOneShotSoundWithDelay(Engine::Seconds delay, SoundType sound) {
  co_await Engine::Delay(delay);
  // The system is looked up after the wait, so it needn't be the one from before.
  PlaySfx(sound);
}

void AudioPlayer::PlayMusic(SoundType music) {
  if (AudioSystem* audio = Engine::current<AudioSystem>) audio->PlayMusic(music);
}

void AudioPlayer::StopMusic() {
  if (AudioSystem* audio = Engine::current<AudioSystem>) audio->StopMusic();
}

}  // namespace Glintara::Systems::Audio
