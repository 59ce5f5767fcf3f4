#pragma once

#include "engine/runtime/task.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/particles/particles.h"
#include "engine/stage/tweens/tween.h"
#include "game/lobby/speech_bubble.h"

namespace Glintara::Views::Lobby {

/// The first real book of a player opens in its own way, once: it rises from the table, and the
/// first episode comes out of its pages.
class FirstBookView final : public Engine::Component {
 public:
  /// Ends when the book lies on the table again, where `on_table` shows it.
  Engine::Task<> Open(Engine::Ref<Engine::Image> on_table);

 private:
  Engine::Tween Rise(const Engine::Object& on_table);
  Engine::Tween Unfold();
  Engine::Tween Return(const Engine::Object& on_table);
  void Sparkle();

  Engine::Ref<Engine::Image> _veil = Child("Veil");
  Engine::Ref<Engine::Object> _light = Child("Light");
  Engine::Ref<Engine::Image> _cover = Child("Cover");
  Engine::Ref<Engine::Object> _pages = Child("Pages");
  Engine::Ref<Engine::Object> _photo = Child("Photo");
  Engine::Ref<Engine::Text> _title = Child("Title");
  Engine::Ref<SpeechBubble> _speech = Child("Speech");
  Engine::Ref<Engine::Particles> _effects = Child("Effects");
  /// The scale of the cover when it lies on the table.
  float _small = 1;
};

}  // namespace Glintara::Views::Lobby
