#pragma once

#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "game/protocol/web/league_records.h"

namespace Glintara::Views::League {

/// A player in the table of a league.
class LeaderboardItem final : public Engine::Component {
 public:
  /// What a row shows beside the batteries: the chest for this place, or whether the player goes up
  /// or down.
  enum class Details { Chest, Way };

  void Show(const Data::LeaderboardData& player, Details details);
  bool HasRank() const { return _ranking > 0; }

 protected:
  void OnEnable() override;

 private:
  void ShowRank();
  void ShowChest();
  void ShowWay(Data::ERankingStatus status);

  int _ranking = 0;
  Engine::Ref<Engine::Image> _medal = Child("Medal");
  Engine::Ref<Engine::Text> _place_on_medal = Child("Medal/Place");
  Engine::Ref<Engine::Text> _place = Child("Place");
  Engine::Ref<Engine::Text> _name = Child("Name");
  Engine::Ref<Engine::Text> _batteries = Child("Batteries");
  Engine::Ref<Engine::Button> _chest = Child("Chest");
  Engine::Ref<Engine::Image> _chest_picture = Child("Chest/Picture");
  Engine::Ref<Engine::Image> _way = Child("Way");
};

}  // namespace Glintara::Views::League
