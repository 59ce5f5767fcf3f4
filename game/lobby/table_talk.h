#pragma once

#include <array>
#include <span>

#include "engine/runtime/task.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "game/lobby/speech_bubble.h"

namespace Glintara::Views::Lobby {

enum class Guide { Girl, Boy, Bird };

struct Line {
  Guide Speaker;
  /// Of the text. Its "{0}" is the player's name.
  const char* Key;
};

/// The friends at the table by the lagoon talk, one after the other. The bird comes to the front
/// when it has something to say.
class TableTalk final : public Engine::Component {
 public:
  /// What stays until somebody else speaks.
  void Say(const Line& line);
  /// Ends with the last line, or with the next conversation.
  Engine::Task<> Hold(std::span<const Line> conversation);
  /// Whoever speaks falls silent.
  void Hush();

 private:
  struct Speaker {
    Engine::Ref<Engine::Object> figure;
    Engine::Ref<SpeechBubble> bubble;
  };

  void Close(Guide guide);

  std::array<Speaker, 3> _speakers{{
      {Child("Girl"), Child("GirlSays")},
      {Child("Boy"), Child("BoySays")},
      {Child("Bird"), Child("BirdSays")},
  }};
  int _conversations = 0;
};

}  // namespace Glintara::Views::Lobby
