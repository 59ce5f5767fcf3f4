#pragma once

#include "engine/stage/geometry/color.h"
#include "engine/stage/objects/component.h"

namespace Qtr::Popups {

/// Changes how a popup darkens what lies below it: `with="Overlay" overlay-opacity="0.5"
/// overlay-color="#FF0000"`. Popups without this component have the usual overlay.
class Overlay final : public Engine::Component {
 public:
  float Opacity = 0.74f;
  Engine::Color Color = Engine::Color::FromHex(0x12092B);

 protected:
  void Bind(Engine::Fields& fields) override;
};

}  // namespace Qtr::Popups
