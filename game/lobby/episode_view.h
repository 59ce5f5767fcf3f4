#pragma once

#include <string>
#include <vector>

#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/objects/template.h"
#include "game/match3/moves/booster_type_fwd.h"
#include "game/protocol/web/episodes_response.h"

namespace Glintara::Views::Lobby {

/// A photo of an episode, what it unlocks, and how much of it the player has behind them.
class EpisodeView final : public Engine::Component {
 public:
  void Show(const Data::Episode& episode);
  /// Shows the leagues, which come after the last episode.
  void ShowLeague(int trophies);

 private:
  void ShowPhoto(const std::string& picture, std::string title, bool is_locked);
  void ShowBoosters(const std::vector<Core::Match3::EBoosterType>& boosters, bool is_locked);

  Engine::Ref<Engine::Object> _photo = Child("Photo");
  Engine::Ref<Engine::Image> _picture = Child("Picture");
  Engine::Ref<Engine::Object> _lock = Child("Lock");
  Engine::Ref<Engine::Text> _title = Child("Title");
  Engine::Ref<Engine::Image> _fill = Child("Fill");
  Engine::Ref<Engine::Text> _trophies = Child("Trophies");
  Engine::Ref<Engine::Object> _boosters = Child("Boosters");
  Engine::Template _booster = Child("Booster");
};

}  // namespace Glintara::Views::Lobby
