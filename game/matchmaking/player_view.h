#pragma once

#include <cstdint>
#include <string_view>

#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"

namespace Glintara::Views::MatchMake {

/// One of the two who will play: name and trophies.
class PlayerView final : public Engine::Component {
 public:
  void Show(std::string_view name, std::int64_t trophies);

 private:
  Engine::Ref<Engine::Object> _known = Child("Known");
  Engine::Ref<Engine::Text> _name = Child("Name");
  Engine::Ref<Engine::Text> _trophies = Child("Trophies");
};

}  // namespace Glintara::Views::MatchMake
