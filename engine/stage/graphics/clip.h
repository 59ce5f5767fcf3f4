#pragma once

#include "engine/stage/objects/component.h"

namespace Engine {

/// Its object and the children are seen and touched only within its rectangle, or the upright one
/// around it when it is turned. On canvases and in the world. Where none of that can be seen, they
/// cost nothing.
class Clip final : public Component {};

}  // namespace Engine
