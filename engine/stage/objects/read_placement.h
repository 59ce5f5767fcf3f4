#pragma once

#include "engine/stage/objects/placement.h"

namespace Engine {

class Fields;

/// How a designer places an object:
///
/// - `size="920 640"`, each part in units or in percent of the parent: "100% 96"
/// - `anchor="top left"`: the side or corner of the parent that it keeps to, else the centre;
///   "25% top" is a quarter of the way from left to right; "stretch" fills the parent
/// - `margin="24 48 24 0"`: what stays free of the parent, left, top, right and bottom
/// - `offset="0 -12"`: moved from there, to the right and up
/// - `pivot="0 0.5"`: the point that it turns and grows around, else its centre
/// - `rotation="90"` and `scale="0.5"`
Placement ReadPlacement(Fields& fields);

}  // namespace Engine
