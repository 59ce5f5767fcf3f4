#pragma once

#include <string>

#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"

namespace Glintara::UI {

/// Says something for two seconds: `<TooltipBubble name="Tooltip" Text.text="..."/>`. While it is
/// there, it can't be asked again.
class Tooltip final : public Engine::Component {
 public:
  void Show();
  void Show(std::string text);

 protected:
  void Bind(Engine::Fields& fields) override;

 private:
  Engine::Ref<Engine::Text> _text;
};

}  // namespace Glintara::UI
