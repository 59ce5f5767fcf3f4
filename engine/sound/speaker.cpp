#include "engine/sound/speaker.h"

#include <SDL.h>
#include <cmath>
#include <mutex>

#include "engine/runtime/console.h"
#include "engine/sound/limiter.h"

namespace Engine {

namespace {

constexpr int Rate = 44100;
constexpr int Sides = 2;
/// How much is mixed ahead: 23 ms.
constexpr int FramesAhead = 1024;

/// The library has one device and one list of formats for the whole program, and guards neither.
std::mutex device_mutex;

void SoftenMix(void*, std::uint8_t* bytes, int size) {
  static Limiter limiter;
  limiter.Process(
      {reinterpret_cast<float*>(bytes), static_cast<std::size_t>(size) / sizeof(float)});
}

}  // namespace

Speaker::Speaker(const std::filesystem::path& effects) {
  const std::scoped_lock lock(device_mutex);
  _is_open = OpenDevice();
  if (!_is_open) return;
  std::error_code error;
  for (const auto& file : std::filesystem::directory_iterator(effects, error)) {
    Mix_Chunk* effect = Mix_LoadWAV(file.path().c_str());
    if (!effect) Console::Error("Can't play " + file.path().string() + ": " + Mix_GetError());
    _effects.emplace(file.path().stem(), effect);
  }
}

bool Speaker::OpenDevice() {
  if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return false;
  // Without a device, the system's sound libraries would print complaints. As for the format: with
  // floating-point samples, a sum that is too loud isn't cut off before the limiter sees it.
  if (SDL_GetNumAudioDevices(0) == 0 ||
      Mix_OpenAudioDevice(Rate, AUDIO_F32SYS, Sides, FramesAhead, nullptr, 0) != 0) {
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    return false;
  }
  Mix_AllocateChannels(Channels);
  Mix_SetPostMix(SoftenMix, nullptr);
  return true;
}

Speaker::~Speaker() {
  if (!_is_open) return;
  if (_music) Mix_HaltMusic();  // or the next line would wait until it has faded out
  _music.reset();
  _effects.clear();
  const std::scoped_lock lock(device_mutex);
  Mix_CloseAudio();
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

int Speaker::Play(std::string_view effect) {
  const auto found = _effects.find(effect);
  return found == _effects.end() ? -1 : Mix_PlayChannel(-1, found->second.get(), 0);
}

void Speaker::PlayMusic(const std::filesystem::path& file) {
  if (!_is_open) return;
  _music.reset(Mix_LoadMUS(file.c_str()));
  if (!_music || Mix_PlayMusic(_music.get(), -1) != 0) {
    Console::Error("Can't play " + file.string() + ": " + Mix_GetError());
  }
}

int Speaker::ToMixerVolume(float decibels) {
  return static_cast<int>(std::lround(MIX_MAX_VOLUME * std::pow(10, decibels / 20)));
}

void Speaker::Pause() {
  Mix_Pause(-1);
  Mix_PauseMusic();
}

void Speaker::Resume() {
  Mix_Resume(-1);
  Mix_ResumeMusic();
}

}  // namespace Engine
