#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "engine/runtime/current.h"
#include "engine/runtime/lifetime.h"

namespace Engine {

enum class SoundGroup { Music, Effects };

/// What players hear: one piece of music, and effects over it. It gets ready in the background, and
/// stays silent on a machine that can't play sounds; whoever uses it needn't care. While it lives
/// it is the current one.
class Sounds {
 public:
  static Sounds& Current() { return *current<Sounds>; }

  Sounds();
  ~Sounds();

  /// Plays a file of `assets/sounds`, named without its extension. Right after the program has
  /// started, and while too many others are playing, it isn't heard.
  void Play(std::string_view effect);
  /// Plays an effect like `Play`, but the handle can end it early.
  Handle Start(std::string_view effect);

  /// Plays a file of `assets/music` again and again, in place of other music, until the handle ends
  /// it.
  Handle StartMusic(std::string_view music);

  /// In decibels: at 0 all is as loud as in its file, at -80 nothing is heard.
  void SetVolume(SoundGroup group, float decibels);

  // While the program can't be seen.
  void Pause();
  void Resume();

  // Tell what is played, even on a machine without sound.
  using Listener = std::function<void(std::string_view name)>;
  Handle OnStarted(Listener listener);
  /// Called only for sounds that a handle has ended.
  Handle OnEnded(Listener listener);

 private:
  class Mixer;

  const std::shared_ptr<Mixer> _mixer;
  MakeCurrent<Sounds> _current{*this};
};

}  // namespace Engine
