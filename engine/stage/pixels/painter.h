#pragma once

#include <SDL.h>
#include <array>
#include <vector>

#include "engine/stage/geometry/color.h"
#include "engine/stage/geometry/geometry.h"

namespace Engine {

/// A part of a texture; the corners are fractions of its size, from the upper left.
struct TexturePart {
  SDL_Texture* texture = nullptr;
  SDL_FPoint upper_left;
  SDL_FPoint lower_right;
  /// Below, right, above, left: where the picture is cut off rather than ending by itself.
  std::array<bool, 4> hard_sides{};

  /// What lies between two of its points, given as fractions from the lower left.
  TexturePart Cut(Vector2 from, Vector2 to) const;
};

/// Draws pictures in the order they come, as many at once as share a texture.
class Painter {
 public:
  explicit Painter(SDL_Renderer& renderer) : _renderer(renderer) {}

  /// Fills `area` with the picture; `to_screen` maps it to pixels from the upper left. Where it is
  /// turned, its hard sides are smoothed.
  void Draw(const TexturePart& picture, const Rect& area, const Affine& to_screen, Color color);

  /// What is drawn from now on shows only within `clip`, in pixels from the upper left.
  void SetClip(const SDL_Rect& clip);

  /// Draws all that has gathered, and removes the clip. Has to be called before anybody else uses
  /// the renderer, and at the end of a frame.
  void Flush();

 private:
  void DrawGathered();

  SDL_Renderer& _renderer;
  SDL_Texture* _texture = nullptr;
  SDL_Rect _clip{};
  std::vector<SDL_Vertex> _corners;
  std::vector<int> _triangles;
};

}  // namespace Engine
