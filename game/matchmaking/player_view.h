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

 protected:
  void Bind(Engine::Fields& fields) override;

 private:
  Engine::Ref<Engine::Object> _known;
  Engine::Ref<Engine::Text> _name;
  Engine::Ref<Engine::Text> _trophies;
};

}  // namespace Glintara::Views::MatchMake
