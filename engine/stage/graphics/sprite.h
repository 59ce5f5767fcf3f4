#pragma once

#include <memory>
#include <string_view>

#include "engine/stage/graphics/graphic.h"
#include "engine/stage/pixels/picture.h"

namespace Engine {

/// A picture in the world, around the place of its object: 100 units of the picture are one of the
/// world.
class Sprite final : public Graphic {
 public:
  /// What a unit of a picture measures in the world.
  static constexpr float PictureUnit = 0.01f;

  Sprite() { SetTouchable(false); }

  /// By its name in the assets; none for an empty name.
  void SetPicture(std::string_view name);
  /// The largest scale at which the picture stays sharp. In a layout, it is the `scale` of the
  /// object.
  void SetSharpUpTo(float scale) { _sharp_up_to = scale; }

  Rect Bounds() const override;
  void Draw(const Brush& brush) override;

 protected:
  void Bind(Fields& fields) override;

 private:
  std::shared_ptr<Picture> _picture;
  float _sharp_up_to = 1;
};

}  // namespace Engine
