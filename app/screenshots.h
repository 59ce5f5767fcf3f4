#pragma once

#include <vector>

#include "app/options.h"
#include "engine/runtime/frame_loop.h"
#include "engine/stage/pixels/screen.h"

namespace Glintara {

/// Keeps the pictures of a run that the command line asks for.
class Screenshots {
 public:
  Screenshots(Engine::FrameLoop& loop, const Engine::Screen& screen,
              std::vector<Options::Screenshot> wanted);

  /// True when the frame that begins now has to be painted for a screenshot.
  bool BeginFrame(bool is_last);

  /// False, with the reason on the console, when one of them isn't there.
  bool Finish() const;

 private:
  void Take();

  const Engine::Screen& _screen;
  std::vector<Options::Screenshot> _wanted;
  std::vector<Options::Screenshot> _due;
  bool _are_kept = true;
  Engine::Handle _taking;
};

}  // namespace Glintara
