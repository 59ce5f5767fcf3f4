#pragma once

#include <cstdint>
#include <map>
#include <optional>

#include "engine/runtime/current.h"
#include "engine/runtime/lifetime.h"
#include "engine/sound/sounds.h"
#include "game/shell/models/user_config_model.h"
#include "game/shell/sounds/sound_type.h"

namespace Glintara::Systems::Audio {

/// Plays sounds and music as loud as the settings say, and a sound for every button. Screens use
/// the `AudioPlayer`.
class AudioSystem {
 public:
  AudioSystem(Engine::Sounds& sounds, Data::UserConfigModel& config);

  /// Once in a frame, however many ask for it: together they would only be louder.
  void PlaySfx(SoundType sound);
  Engine::Handle StartSfx(SoundType sound);
  void PlayMusic(SoundType music);
  void StopMusic();

  // From 0, silent, to 1, until the player changes the settings.
  void SetMusicVolume(float level);
  void SetSfxVolume(float level);
  void Mute(float level);

 private:
  void ApplySettings();

  Engine::Sounds& _sounds;
  std::optional<SoundType> _playing;
  int _play_count = 0;
  Engine::Handle _music;
  std::map<SoundType, std::int64_t> _last_frames;  // in which each effect began
  Engine::Lifetime _listening;
  Engine::MakeCurrent<AudioSystem> _current{*this};
};

}  // namespace Glintara::Systems::Audio
