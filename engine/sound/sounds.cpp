#include "engine/sound/sounds.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <filesystem>
#include <map>
#include <string>
#include <utility>

#include "engine/runtime/console.h"
#include "engine/runtime/listeners.h"
#include "engine/runtime/workers.h"
#include "engine/sound/speaker.h"
#include "engine/storage/folders.h"

namespace Engine {

namespace {

std::filesystem::path File(const char* folder, std::string_view name) {
  return AssetsFolder() / folder / (std::string(name) + ".ogg");
}

/// Reports a sound whose file is missing, on machines without a speaker, too.
bool IsThere(const std::filesystem::path& file) {
  std::error_code error;
  if (std::filesystem::exists(file, error)) return true;
  Console::Error("There is no sound " + file.string());
  return false;
}

/// Frees the memory that SDL keeps for this thread. SDL itself does so only for threads that it has
/// made.
struct SdlThread {
  ~SdlThread() { SDL_TLSCleanup(); }
};

}  // namespace

/// Knows what is played, with or without a speaker.
class Sounds::Mixer final : public HandleOwner, public std::enable_shared_from_this<Mixer> {
 public:
  static Task<> OpenSpeaker(std::shared_ptr<Mixer> mixer) {
    const auto open = [effects = AssetsFolder() / "sounds"] {
      static thread_local const SdlThread sdl_thread;
      return std::make_unique<Speaker>(effects);
    };
    mixer->_speaker = co_await Workers::Current().Run(open);
    mixer->ApplyVolumes();
    if (mixer->_music) mixer->_speaker->PlayMusic(File("music", mixer->_held[mixer->_music]));
  }

  /// Gives the number of the sound; 0 when there is none.
  std::uint64_t Play(std::string_view effect) {
    if (!IsThere(File("sounds", effect))) return 0;
    ++_last;
    const int channel = _speaker ? _speaker->Play(effect) : -1;
    if (channel >= 0) _channels[static_cast<std::size_t>(channel)] = _last;
    started.Call(effect);
    return _last;
  }

  Handle Start(std::string_view effect) {
    const auto sound = Play(effect);
    return sound ? Hold(sound, effect) : Handle();
  }

  Handle StartMusic(std::string_view music) {
    EndHandle(_music);
    const auto file = File("music", music);
    if (!IsThere(file)) return {};
    _music = ++_last;
    if (_speaker) _speaker->PlayMusic(file);
    started.Call(music);
    return Hold(_music, music);
  }

  void EndHandle(std::uint64_t sound) override {
    const auto held = _held.extract(sound);
    if (!held) return;
    if (sound == _music) {
      _music = 0;
      if (_speaker) _speaker->StopMusic();
    } else if (const auto channel = std::ranges::find(_channels, sound);
               channel != _channels.end()) {
      Speaker::Stop(static_cast<int>(channel - _channels.begin()));
    }
    ended.Call(held.mapped());
  }

  void SetVolume(SoundGroup group, float decibels) {
    (group == SoundGroup::Music ? _music_volume : _effects_volume) = decibels;
    if (_speaker) ApplyVolumes();
  }

  void SetPaused(bool is_paused) const {
    if (_speaker) is_paused ? Speaker::Pause() : Speaker::Resume();
  }

  Listeners<std::string_view> started;
  Listeners<std::string_view> ended;

 private:
  Handle Hold(std::uint64_t sound, std::string_view name) {
    _held.emplace(sound, name);
    return {weak_from_this(), sound};
  }

  void ApplyVolumes() const {
    Speaker::SetMusicVolume(_music_volume);
    Speaker::SetEffectsVolume(_effects_volume);
  }

  std::unique_ptr<Speaker> _speaker;
  float _music_volume = 0;
  float _effects_volume = 0;

  std::uint64_t _last = 0;
  std::uint64_t _music = 0;
  /// The last sound on each channel.
  std::array<std::uint64_t, Speaker::Channels> _channels{};
  /// The names of the sounds that a handle can end, by their numbers.
  std::map<std::uint64_t, std::string> _held;
};

Sounds::Sounds() : _mixer(std::make_shared<Mixer>()) {
  Mixer::OpenSpeaker(_mixer);
}

Sounds::~Sounds() = default;

void Sounds::Play(std::string_view effect) {
  _mixer->Play(effect);
}

Handle Sounds::Start(std::string_view effect) {
  return _mixer->Start(effect);
}

Handle Sounds::StartMusic(std::string_view music) {
  return _mixer->StartMusic(music);
}

void Sounds::SetVolume(SoundGroup group, float decibels) {
  _mixer->SetVolume(group, decibels);
}

void Sounds::Pause() {
  _mixer->SetPaused(true);
}

void Sounds::Resume() {
  _mixer->SetPaused(false);
}

Handle Sounds::OnStarted(Listener listener) {
  return _mixer->started.Add(std::move(listener));
}

Handle Sounds::OnEnded(Listener listener) {
  return _mixer->ended.Add(std::move(listener));
}

}  // namespace Engine
