#pragma once

#include <optional>
#include <string_view>

#include "engine/runtime/clock.h"
#include "engine/stage/geometry/color.h"
#include "engine/stage/geometry/ease.h"
#include "engine/stage/geometry/geometry.h"

namespace Engine {

/// Each particle has a value of its own between these.
struct Range {
  float from = 0;
  float to = 0;

  constexpr Range(float both) : from(both), to(both) {}
  constexpr Range(float least, float most) : from(least), to(most) {}
};

/// What particles look like and how they fly. Lengths are in units of the pictures, on canvases and
/// in the world alike.
struct ParticleStyle {
  std::string_view picture;
  Color color;

  int count = 1;
  /// The time in which they are born, one after the other.
  Seconds over{0};
  Seconds life{0.5};
  /// How long before its end a particle begins to fade.
  Seconds fade{0};

  /// The length of the longer side.
  Range size = 64;
  /// The size at the end of its life, if it changes.
  std::optional<Range> end_size;
  Ease growth = Ease::Linear;

  /// They are born anywhere in a rectangle of this size.
  Vector2 area;
  /// In degrees: 0 leads to the right, 90 up.
  Range direction{0, 360};
  Range distance = 0;
  Ease pace = Ease::OutQuad;
  /// How far it has fallen in the end, faster and faster.
  float fall = 0;
  /// How far it strays half-way; at the end it is back.
  Vector2 detour;
  /// How far it swings to either side.
  float sway = 0;

  // In degrees, counter-clockwise: as it is born, and how far it turns from there.
  Range angle = 0;
  Range turn = 0;
  /// How often it turns like a coin, which narrows and widens.
  float flips = 0;

  /// How a flight turns from this movement to its target.
  Ease approach = Ease::Linear;

  /// A picture behind the particle, at most as long as the way that it has come. The right end of
  /// the picture is its front.
  struct Trail {
    std::string_view picture;
    float length = 0;
    Color color;
  };
  Trail trail;
};

}  // namespace Engine
