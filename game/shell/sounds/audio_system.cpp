#include "game/shell/sounds/audio_system.h"

#include <string>

#include "core/text/enum_name.h"
#include "core/text/text.h"
#include "engine/runtime/plain_text.h"
#include "engine/stage/touch/button.h"
#include "game/shell/sounds/haptic_player.h"

namespace Glintara::Systems::Audio {

using Data::UserConfigModel;
using Data::UserConfigType;
using Engine::SoundGroup;

namespace {

/// "turn_end" for `TurnEnd`.
std::string FileOf(SoundType sound) {
  std::string file;
  for (const char letter : Qorvel::Core::EnumName(sound)) {
    const bool begins_word = 'A' <= letter && letter <= 'Z' && !file.empty();
    if (begins_word) file += '_';
    file += letter;
  }
  return Engine::InLowerCase(file);
}

}  // namespace

AudioSystem::AudioSystem(Engine::Sounds& sounds, UserConfigModel& config) : _sounds(sounds) {
  ApplySettings();
  _listening += config.OnUpdate([this](UserConfigType) { ApplySettings(); });
  _listening += Engine::Button::OnAnyClick([this](const Engine::Button& button) {
    if (!button.Sound().empty()) _sounds.Play(button.Sound());
    Common::HapticPlayer::PlayButtonClick();
  });
}

void AudioSystem::ApplySettings() {
  constexpr float Full = 0;
  constexpr float Silent = -80;
  _sounds.SetVolume(SoundGroup::Effects,
                    UserConfigModel::IsEnabled(UserConfigType::Sound) ? Full : Silent);
  _sounds.SetVolume(SoundGroup::Music,
                    UserConfigModel::IsEnabled(UserConfigType::Music) ? Full : Silent);
}

void AudioSystem::PlaySfx(SoundType sound) {
  _sounds.Play(FileOf(sound));
}

Engine::Handle AudioSystem::StartSfx(SoundType sound) {
  return _sounds.Start(FileOf(sound));
}

void AudioSystem::PlayMusic(SoundType music) {
  if (music == SoundType::BackgroundMusic && _playing == music) return;
  _playing = music;
  const bool is_second_theme = music == SoundType::BackgroundMusic && _play_count % 2 == 1;
  ++_play_count;
  _music = _sounds.StartMusic(FileOf(is_second_theme ? SoundType::BackgroundMusic2 : music));
}

}  // namespace Glintara::Systems::Audio
