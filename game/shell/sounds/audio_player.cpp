#include "game/shell/sounds/audio_player.h"

#include "game/shell/sounds/audio_system.h"

namespace Glintara::Systems::Audio {

void AudioPlayer::PlaySfx(SoundType sound) {
  if (AudioSystem* audio = Engine::current<AudioSystem>) audio->PlaySfx(sound);
}

Engine::Handle AudioPlayer::StartSfx(SoundType sound) {
  AudioSystem* audio = Engine::current<AudioSystem>;
  return audio ? audio->StartSfx(sound) : Engine::Handle();
}

void AudioPlayer::PlayMusic(SoundType music) {
  if (AudioSystem* audio = Engine::current<AudioSystem>) audio->PlayMusic(music);
}

}  // namespace Glintara::Systems::Audio
