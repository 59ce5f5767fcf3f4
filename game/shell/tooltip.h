#pragma once

#include <string>

#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"

namespace Glintara::UI {

/// A bubble that shows a text for two seconds: `<TooltipBubble name="Tooltip" Text.text="..."/>`.
/// Showing it again meanwhile has no effect.
class Tooltip final : public Engine::Component {
 public:
  void Show();
  void Show(std::string text);

 private:
  Engine::Ref<Engine::Text> _text = Child("Text");
};

}  // namespace Glintara::UI
