#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "engine/runtime/current.h"
#include "engine/runtime/task.h"
#include "engine/stage/pixels/atlas.h"

namespace Engine {

/// What has to be made before something new can be drawn without delay. While one is current,
/// pictures and glyphs that are asked for show nothing, and note here what they lack.
class Preparation {
 public:
  using Pixels = std::optional<FramedBitmap>;

  /// For so many frames something that was prepared is kept without being shown.
  static constexpr std::int64_t KeptFrames = 600;

  /// `make` runs on a worker at once, `keep` on the main thread.
  static void Add(std::function<Pixels()> make, std::function<void(const Pixels&)> keep);
  /// For what can only be done on the main thread.
  static void Add(std::function<void()> step);

  /// Ends when all is there. The main thread gives a few milliseconds of each frame to it.
  static Task<> Finish(Preparation preparation);

 private:
  std::vector<std::pair<Task<Pixels>, std::function<void(const Pixels&)>>> _pictures;
  std::vector<std::function<void()>> _steps;
};

}  // namespace Engine
