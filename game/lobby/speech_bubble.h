#pragma once

#include <string>

#include "engine/runtime/lifetime.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"

namespace Glintara::Views::Lobby {

/// What one of the friends says, in a bubble that opens and closes with the words.
class SpeechBubble final : public Engine::Component {
 public:
  void Say(std::string words);
  void Hush();

 private:
  Engine::Ref<Engine::Text> _words = Child("Words");
  Engine::Handle _motion;
};

}  // namespace Glintara::Views::Lobby
