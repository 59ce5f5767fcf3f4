/*
 * Turns requests for sounds and music into file names for the engine, and keeps the volumes in
 * line with the player's settings. Button clicks and the signal that stops music arrive through
 * listeners, which are set up in the constructor. Effects are limited to one start per frame, and
 * music is held by a single handle.
 */
#include "game/shell/sounds/audio_system.h"

#include <algorithm>
#include <string>
#include <utility>

#include "core/signals/signal_bus.h"
#include "core/text/enum_name.h"
#include "core/text/text.h"
#include "engine/runtime/clock.h"
#include "engine/runtime/plain_text.h"
#include "engine/stage/touch/button.h"
#include "game/shell/signals/application_signals.h"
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
    // A capital begins a word, except at the very start. Digits don't, so `BackgroundMusic2`
    // becomes "background_music2".
    const bool begins_word = 'A' <= letter && letter <= 'Z' && !file.empty();
    if (begins_word) file += '_';
    file += letter;
  }
  return Engine::InLowerCase(file);
}

// Level 1 gives 0 dB, 0.5 gives -40 and 0 gives -80. Levels outside 0 to 1 are limited first.
float InDecibels(float level) {
  return std::clamp(level, 0.0f, 1.0f) * 80 - 80;
}

}  // namespace

AudioSystem::AudioSystem(Engine::Sounds& sounds, UserConfigModel& config) : _sounds(sounds) {
  // Needed once at the start, as the listener below only hears of later changes.
  ApplySettings();
  _listening += config.OnUpdate([this](UserConfigType) { ApplySettings(); });
  _listening += Pennoro::Core::Signals::SignalBus::Get<Config::AudioStopMusicSignal>().AddListener(
      [this] { StopMusic(); });
  _listening += Engine::Button::OnAnyClick([this](const Engine::Button& button) {
    if (!button.Sound().empty()) _sounds.Play(button.Sound());
    if (button.IsFelt()) Common::HapticPlayer::PlayButtonClick();
  });
}

void AudioSystem::ApplySettings() {
  SetSfxVolume(UserConfigModel::IsEnabled(UserConfigType::Sound) ? 1 : 0);
  SetMusicVolume(UserConfigModel::IsEnabled(UserConfigType::Music) ? 1 : 0);
}

void AudioSystem::SetMusicVolume(float level) {
  _sounds.SetVolume(SoundGroup::Music, InDecibels(level));
}

void AudioSystem::SetSfxVolume(float level) {
  _sounds.SetVolume(SoundGroup::Effects, InDecibels(level));
}

// Holds until a setting changes, when ApplySettings puts its own levels back.
void AudioSystem::Mute(float level) {
  SetMusicVolume(level);
  SetSfxVolume(level);
}

void AudioSystem::PlaySfx(SoundType sound) {
  const std::int64_t frame = Engine::Clock::Current().FrameCount();
  const auto [last, is_first] = _last_frames.try_emplace(sound, frame);
  // Drops a repeat within one frame and notes the frame otherwise. Asked for in frames 7, 7 and 8,
  // a sound plays twice.
  if (!is_first && std::exchange(last->second, frame) == frame) return;
  _sounds.Play(FileOf(sound));
}

Engine::Handle AudioSystem::StartSfx(SoundType sound) {
  return _sounds.Start(FileOf(sound));
}

void AudioSystem::PlayMusic(SoundType music) {
  // Lobby music goes on when asked for again, while other music starts over.
  if (music == SoundType::BackgroundMusic && _playing == music) return;
  _playing = music;
  // The count includes all music started, not just the lobby's: at 0 the first theme plays, at 1
  // the second. `_playing` keeps the requested type, so the check above works for both themes.
  const bool is_second_theme = music == SoundType::BackgroundMusic && _play_count % 2 == 1;
  ++_play_count;
  _music = _sounds.StartMusic(FileOf(is_second_theme ? SoundType::BackgroundMusic2 : music));
}

void AudioSystem::StopMusic() {
  // Forgotten too, or the next request for the same lobby music would return early and leave
  // silence.
  _playing.reset();
  _music = {};
}

}  // namespace Glintara::Systems::Audio
