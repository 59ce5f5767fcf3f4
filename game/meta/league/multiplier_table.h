#pragma once

#include <vector>

#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"

namespace Glintara::Views::League {

/// All multipliers for a win in the league, side by side. The current one shines.
class MultiplierTable final : public Engine::Component {
 public:
  /// Shows those of the `LeagueModel`. Changes nothing unless there is one for each place.
  void Show();

 private:
  std::vector<Engine::Ref<Engine::Text>> _places = Child("Places");
  Engine::Ref<Engine::Object> _current = Child("Current");
  Engine::Ref<Engine::Text> _current_text = Child("CurrentText");
};

}  // namespace Glintara::Views::League
