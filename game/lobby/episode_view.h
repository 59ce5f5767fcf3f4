#pragma once

#include <string>
#include <vector>

#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "game/match3/moves/booster_type_fwd.h"
#include "game/shell/models/episodes_response.h"

namespace Glintara::Views::Lobby {

/// A photo of an episode, what it unlocks, and how much of it the player has behind them.
class EpisodeView final : public Engine::Component {
 public:
  void Show(const Data::Episode& episode);
  /// Shows the leagues, which come after the last episode.
  void ShowLeague(int trophies);

 protected:
  void Bind(Engine::Fields& fields) override;

 private:
  void ShowPhoto(const std::string& picture, std::string title, bool is_locked);
  void ShowBoosters(const std::vector<Core::Match3::EBoosterType>& boosters, bool is_locked);

  Engine::Ref<Engine::Object> _photo;
  Engine::Ref<Engine::Image> _picture;
  Engine::Ref<Engine::Object> _lock;
  Engine::Ref<Engine::Text> _title;
  Engine::Ref<Engine::Image> _fill;
  Engine::Ref<Engine::Text> _trophies;
  std::vector<Engine::Ref<Engine::Image>> _boosters;
};

}  // namespace Glintara::Views::Lobby
