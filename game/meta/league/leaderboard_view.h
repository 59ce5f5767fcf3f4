#pragma once

#include <cstddef>
#include <optional>

#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/objects/template.h"
#include "engine/stage/touch/list.h"
#include "game/meta/league/leaderboard_item.h"
#include "game/shell/models/leaderboard_model.h"

namespace Glintara::Views::League {

/// The table of a league, with bars between those who go up, stay and go down. The player's own row
/// stops at the edge of the list, and is always in view.
class LeaderboardView final : public Engine::Component {
 public:
  void Show(const Data::LeaderboardModel& table);

 protected:
  void Bind(Engine::Fields& fields) override;
  void OnStart() override;
  void OnLayout() override;

 private:
  /// The lowest position of the player's own row, measured from the upper edge of the list.
  float LowestTop() const;

  LeaderboardItem::Details _details = LeaderboardItem::Details::Chest;
  Engine::Ref<Engine::List> _list;
  Engine::Template _row = Child("Row");
  Engine::Template _gap = Child("Gap");
  Engine::Template _bar_up = Child("Up");
  Engine::Template _bar_down = Child("Down");

  Engine::Ref<LeaderboardItem> _mine = Child("Mine");
  std::optional<std::size_t> _my_gap;  // the empty row in its place in the list
};

}  // namespace Glintara::Views::League
