#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "engine/runtime/current.h"
#include "engine/runtime/listeners.h"
#include "engine/runtime/task.h"

namespace Engine {

class Speaker;

enum class SoundGroup { Music, Effects };

/// What players hear: one piece of music, and effects over it. It gets ready in the background, and
/// stays silent on a machine that can't play sounds; whoever uses it needn't care. While it lives
/// it is the current one.
class Sounds final : HandleOwner {
 public:
  static Sounds& Current() { return *current<Sounds>; }

  Sounds();
  ~Sounds();

  /// Plays a file of `assets/sounds`, named without its extension. Right after the program has
  /// started, and while too many others are playing, it isn't heard.
  void Play(std::string_view effect);
  /// Plays an effect like `Play`, but the handle can end it early.
  Handle Start(std::string_view effect);

  /// Plays a file of `assets/music` again and again until the handle ends it, or other music takes
  /// its place. It fades out before the next begins.
  Handle StartMusic(std::string_view music);

  /// In decibels: at 0 all is as loud as in its file, at -80 nothing is heard.
  void SetVolume(SoundGroup group, float decibels);

  // While the program can't be seen.
  void Pause();
  void Resume();

  // Tell what is played, even on a machine without sound.
  using Listener = std::function<void(std::string_view name)>;
  Handle OnStarted(Listener listener) { return _started.Add(std::move(listener)); }
  /// Called only for sounds that a handle has ended.
  Handle OnEnded(Listener listener) { return _ended.Add(std::move(listener)); }

 private:
  Task<> OpenSpeaker(std::weak_ptr<HandleOwner> alive);
  Task<> PlayMusicAfterSilence(std::weak_ptr<HandleOwner> alive);
  /// Gives the number of the sound; 0 when there is none.
  std::uint64_t Begin(std::string_view effect);
  Handle Hold(std::uint64_t sound, std::string_view name);
  void EndHandle(std::uint64_t sound) override;
  void ApplyVolumes() const;

  std::unique_ptr<Speaker> _speaker;
  float _music_volume = 0;
  float _effects_volume = 0;

  std::uint64_t _last = 0;
  std::uint64_t _music = 0;
  /// The last sound on each channel.
  std::map<int, std::uint64_t> _channels;
  /// The names of the sounds that a handle can end, by their numbers.
  std::map<std::uint64_t, std::string> _held;
  Listeners<std::string_view> _started;
  Listeners<std::string_view> _ended;

  MakeCurrent<Sounds> _current{*this};
  const std::shared_ptr<HandleOwner> _self{static_cast<HandleOwner*>(this), [](HandleOwner*) {}};
};

}  // namespace Engine
