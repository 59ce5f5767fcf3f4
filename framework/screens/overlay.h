#pragma once

#include "engine/stage/geometry/color.h"
#include "engine/stage/objects/component.h"

namespace Qtr::Popups {

/// How a popup darkens what lies below it, for a popup that wants it otherwise than usual:
/// `with="Overlay" overlay-opacity="0.5" overlay-color="#FF0000"`.
class Overlay final : public Engine::Component {
 public:
  float Opacity = 0.74f;
  Engine::Color Color = Engine::Color::FromHex(0x12092B);

 protected:
  void Bind(Engine::Fields& fields) override;
};

}  // namespace Qtr::Popups
