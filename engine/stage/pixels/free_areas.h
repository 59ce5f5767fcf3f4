#pragma once

#include <SDL.h>
#include <optional>
#include <vector>

namespace Engine {

/// Finds room for rectangles within a larger one, and takes it back.
class FreeAreas {
 public:
  FreeAreas(int width, int height) : _free{{0, 0, width, height}} {}

  std::optional<SDL_Rect> Take(int width, int height);
  /// `area` has to be one that `Take` gave.
  void GiveBack(SDL_Rect area);

 private:
  std::vector<SDL_Rect> _free;
};

}  // namespace Engine
