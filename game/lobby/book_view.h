#pragma once

#include "engine/runtime/task.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/particles/particles.h"

namespace Glintara::Views::Lobby {

/// The book of the player's episode, which stands on the table. For players who have finished all
/// episodes, the badge of the leagues stands there instead.
class BookView final : public Engine::Component {
 public:
  /// The picture of the book that lies on the table.
  Engine::Ref<Engine::Image> Book() const { return _book; }
  /// The book of the new episode takes the place of the old one.
  Engine::Task<> ShowNewEpisode();

 protected:
  void OnCreate() override;

 private:
  void ShowLeague();

  Engine::Ref<Engine::Image> _book = Child("Book");
  Engine::Ref<Engine::Image> _badge = Child("Badge");
  Engine::Ref<Engine::Particles> _effects = Child("Effects");
};

}  // namespace Glintara::Views::Lobby
