#pragma once

#include <atomic>
#include <string_view>

#include "engine/runtime/current.h"
#include "engine/runtime/frame_loop.h"
#include "engine/stage/object.h"

namespace Engine {

/// Everything that there is on the screen, as one tree of objects, and what calls their components.
/// Goes before the frame loop does.
class Stage {
 public:
  static Stage& Current() { return *current; }

  explicit Stage(FrameLoop& loop);
  /// Destroys everything, newest first: what was created before all others goes after them.
  ~Stage();

  /// Holds the scenes.
  Object& Root() const { return *_root; }

  // The whole program has gone to the background, come back, or is about to end.
  void Pause();
  void Resume();
  void Quit();

  static std::atomic<Stage*> current;

 private:
  Object* _root = nullptr;
};

}  // namespace Engine
