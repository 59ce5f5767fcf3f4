#pragma once

#include "engine/stage/pixels/painter.h"
#include "engine/stage/pixels/picture.h"

namespace Engine {

/// The picture for an area of this size, whatever its slices. `density` is the number of pixels in
/// a unit of the area.
TexturePart StretchedPicture(Picture& picture, Vector2 area, float density);

/// Fills `area` with the picture. What lies between its slices is stretched, the rest keeps its
/// shape; a picture without slices is stretched as a whole.
void DrawPicture(Painter& painter, Picture& picture, const Rect& area, const Affine& to_screen,
                 float density, Color color);

}  // namespace Engine
