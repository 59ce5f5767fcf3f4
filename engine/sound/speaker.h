#pragma once

#include <SDL_mixer.h>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

namespace Engine {

/// The device that is heard, and the sounds that it can play at once. What is static needs a
/// speaker, too: another thread may be opening the device otherwise.
class Speaker {
 public:
  static constexpr int Channels = 32;

  /// Opens the device and reads all files in the folder, which takes a while. Without a device, no
  /// file is read. For any thread.
  explicit Speaker(const std::filesystem::path& effects);
  ~Speaker();
  Speaker(const Speaker&) = delete;
  Speaker& operator=(const Speaker&) = delete;

  /// Gives the channel; none (-1) when all are taken.
  int Play(std::string_view effect);
  static void Stop(int channel) { Mix_HaltChannel(channel); }

  /// Repeats this music. The music before has to be silent already.
  void PlayMusic(const std::filesystem::path& file);
  /// Takes a moment in which the music is still playing.
  static void FadeMusicOut() { Mix_FadeOutMusic(400); }
  static bool IsPlayingMusic() { return Mix_PlayingMusic() != 0; }

  static void SetEffectsVolume(float decibels) { Mix_Volume(-1, ToMixerVolume(decibels)); }
  static void SetMusicVolume(float decibels) { Mix_VolumeMusic(ToMixerVolume(decibels)); }

  static void Pause();
  static void Resume();

 private:
  static int ToMixerVolume(float decibels);
  static bool OpenDevice();

  struct Free {
    void operator()(Mix_Chunk* effect) const { Mix_FreeChunk(effect); }
    void operator()(Mix_Music* music) const { Mix_FreeMusic(music); }
  };

  bool _is_open = false;
  std::map<std::string, std::unique_ptr<Mix_Chunk, Free>, std::less<>> _effects;
  std::unique_ptr<Mix_Music, Free> _music;
};

}  // namespace Engine
