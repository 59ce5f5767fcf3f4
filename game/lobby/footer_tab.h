#pragma once

#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"

namespace Glintara::Views::Lobby {

/// Stands for a page. It is larger and brighter than the others when that is in view.
class FooterTab final : public Engine::Component {
 public:
  /// `chosen` is 1 for the page in view, and less while that turns.
  void Show(float middle, float width, float chosen);

 protected:
  void Bind(Engine::Fields& fields) override;

 private:
  Engine::Ref<Engine::Object> _icon = Child("Icon");
  float _icon_height = 0;
  Engine::Ref<Engine::Text> _label = Child("Label");
};

}  // namespace Glintara::Views::Lobby
