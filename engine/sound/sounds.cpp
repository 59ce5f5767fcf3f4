/*
 * Numbers each sound, tells the listeners about it, and passes it to the speaker if there is one.
 * The speaker is opened on a worker; until then effects are only announced, while music is
 * remembered and begins later. Handles end sounds by their number. The coroutines hold a weak
 * pointer to `_self` and check it after each wait, since the object may be gone by then.
 */
#include "engine/sound/sounds.h"

#include <filesystem>
#include <utility>

#include "engine/runtime/console.h"
#include "engine/runtime/waits.h"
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
  // With an error code, a failed lookup counts as a missing file instead of throwing.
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

Sounds::Sounds() {
  OpenSpeaker(_self);
}

// Defined here because Speaker is only declared in the header, and deleting it needs the whole
// class.
Sounds::~Sounds() = default;

Task<> Sounds::OpenSpeaker(std::weak_ptr<HandleOwner> alive) {
  // Takes the path along and nothing of this object, which may be destroyed while the worker is
  // still opening the device.
  const auto open = [effects = AssetsFolder() / "sounds"] {
    static thread_local const SdlThread sdl_thread;
    return std::make_unique<Speaker>(effects);
  };
  auto speaker = co_await Workers::Current().Run(open);
  // The new speaker is then destroyed with this coroutine, and no member may be touched.
  if (alive.expired()) co_return;
  _speaker = std::move(speaker);
  // Volumes set before now were only stored.
  ApplyVolumes();
  PlayMusicAfterSilence(_self);
}

Task<> Sounds::PlayMusicAfterSilence(std::weak_ptr<HandleOwner> alive) {
  if (!_speaker) co_return;  // it begins once the speaker is open
  // Music that fades out still counts as playing, so the next piece waits here.
  co_await Until([alive] { return alive.expired() || !Speaker::IsPlayingMusic(); });
  // Other music may have been asked for, or have begun, meanwhile.
  if (alive.expired() || !_music || Speaker::IsPlayingMusic()) co_return;
  _speaker->PlayMusic(File("music", _held[_music]));
}

void Sounds::Play(std::string_view effect) {
  Begin(effect);
}

std::uint64_t Sounds::Begin(std::string_view effect) {
  if (!IsThere(File("sounds", effect))) return 0;
  ++_last;
  const int channel = _speaker ? _speaker->Play(effect) : -1;
  // Replaces the sound that had this channel before, so that its handle can't stop the new one.
  if (channel >= 0) _channels[channel] = _last;
  _started.Call(effect);
  return _last;
}

Handle Sounds::Start(std::string_view effect) {
  const auto sound = Begin(effect);
  return sound ? Hold(sound, effect) : Handle();
}

Handle Sounds::StartMusic(std::string_view music) {
  // Comes first, so listeners hear of the end before the new start. It happens even if the new
  // file is missing.
  EndHandle(_music);
  if (!IsThere(File("music", music))) return {};
  _music = ++_last;
  PlayMusicAfterSilence(_self);
  _started.Call(music);
  return Hold(_music, music);
}

Handle Sounds::Hold(std::uint64_t sound, std::string_view name) {
  _held.emplace(sound, name);
  return {_self, sound};
}

void Sounds::EndHandle(std::uint64_t sound) {
  // Taken out at once, so that a second end of the same sound does nothing: music that was
  // replaced is ended here before its own handle ends.
  const auto held = _held.extract(sound);
  if (!held) return;
  if (sound == _music) {
    _music = 0;
    if (_speaker) Speaker::FadeMusicOut();
  }
  for (const auto& [channel, last] : _channels) {
    if (last == sound) Speaker::Stop(channel);
  }
  _ended.Call(held.mapped());
}

void Sounds::SetVolume(SoundGroup group, float decibels) {
  (group == SoundGroup::Music ? _music_volume : _effects_volume) = decibels;
  if (_speaker) ApplyVolumes();
}

void Sounds::ApplyVolumes() const {
  Speaker::SetMusicVolume(_music_volume);
  Speaker::SetEffectsVolume(_effects_volume);
}

void Sounds::Pause() {
  if (_speaker) Speaker::Pause();
}

void Sounds::Resume() {
  if (_speaker) Speaker::Resume();
}

}  // namespace Engine
