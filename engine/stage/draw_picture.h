#pragma once

#include "engine/stage/painter.h"
#include "engine/stage/picture.h"

namespace Engine {

/// Fills `area` with the picture. What lies between its slices is stretched, the rest keeps its
/// shape; a picture without slices is stretched as a whole. `density` is the number of pixels in a
/// unit of the area.
void DrawPicture(Painter& painter, Picture& picture, const Rect& area, const Affine& to_screen,
                 float density, Color color);

}  // namespace Engine
