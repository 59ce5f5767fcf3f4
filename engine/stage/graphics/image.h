#pragma once

#include <memory>
#include <string_view>

#include "engine/stage/graphics/graphic.h"
#include "engine/stage/pixels/picture.h"

namespace Engine {

/// Fills the rectangle of its object with a picture, or with a plain colour when it has none. Where
/// a layout gives no size, it is that of the picture.
class Image : public Graphic {
 public:
  enum class Side { Left, Right };

  /// By its name in the assets; none for an empty name.
  void SetPicture(std::string_view name);

  /// How much of it is shown, from 0 to 1. A picture with slices becomes narrower, but never
  /// narrower than it is high; any other is cut off.
  float FillAmount() const { return _fill_amount; }
  void SetFillAmount(float amount) { _fill_amount = amount; }
  /// The side that stays visible when only a part is shown.
  void SetFillFrom(Side side) { _fill_from = side; }

  void Draw(const Brush& brush) override;

 protected:
  void Bind(Fields& fields) override;

 private:
  std::shared_ptr<Picture> _picture;
  float _fill_amount = 1;
  Side _fill_from = Side::Left;
};

}  // namespace Engine
