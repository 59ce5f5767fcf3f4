#pragma once

#include <vector>

#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "game/lobby/footer_tab.h"

namespace Glintara::Views::Lobby {

/// A tab for each page of the lobby. That of the page in view is twice as wide as the others.
class Footer final : public Engine::Component {
 public:
  /// `page` lies between two whole numbers while the pages turn.
  void Show(float page);

 private:
  Engine::Ref<Engine::Object> _highlight = Child("Highlight");
  std::vector<Engine::Ref<FooterTab>> _tabs = Child("Tabs");
  /// Between a tab and the next one.
  std::vector<Engine::Ref<Engine::CanvasGroup>> _separators = Child("Separators");
};

}  // namespace Glintara::Views::Lobby
