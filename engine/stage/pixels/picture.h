#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/stage/geometry/geometry.h"
#include "engine/stage/pixels/atlas.h"

namespace Engine {

/// A drawing from the assets, rasterised at the sizes it is shown at.
class Picture : public std::enable_shared_from_this<Picture> {
 public:
  /// Shows nothing.
  explicit Picture(Atlas& atlas) : _atlas(atlas) {}
  /// `svg` is the text of the drawing; `name` stands for it in messages.
  Picture(Atlas& atlas, std::string name, std::string_view svg);

  /// The size as drawn; 0 when there is nothing to show.
  Vector2 Size() const { return _size; }
  /// The edges that keep their shape when the picture is stretched. Without a slice above and
  /// below, only its width is stretched.
  const Edges& Slices() const { return _slices; }

  /// The picture with about `density` pixels for each unit of its size. For this frame alone.
  TexturePart At(float density);

 private:
  struct Raster {
    float density;
    std::int64_t kept_until;            // the last frame for which it is kept
    std::optional<Atlas::Place> place;  // none while it is being prepared
  };

  Raster* FindNear(float density);
  Raster& Find(float density);
  void Prepare(float density);
  std::string SvgAt(float density) const;

  Atlas& _atlas;
  std::string _name;
  std::string _svg;  // without the beginning of its root, which says how large it is
  Vector2 _size;
  Edges _slices;
  std::vector<Raster> _rasters;
};

}  // namespace Engine
