#pragma once

#include "engine/runtime/task.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/particles/particles.h"
#include "engine/stage/touch/button.h"
#include "framework/screens/popup_base.h"
#include "game/meta/league/leaderboard_view.h"
#include "game/protocol/web/league_records.h"

namespace Glintara::Views::League {

/// "Popup - LeagueEnd" tells how a league has ended for the player, and in which one the next
/// matches count.
class LeagueEnd final : public Qtr::Popups::PopupBase {
 public:
  /// Without a table for players who haven't taken part.
  void SetData(const Data::LeagueRewardClaimResponse& end);

  /// True when the player has tapped the button to go on. The popup stays open then, until another
  /// one replaces it. False when it was closed in another way.
  static Engine::Task<bool> Continued(Engine::Ref<const LeagueEnd> popup);

 protected:
  void OnEnable() override;
  void OnStart() override;

 private:
  void ShowChange();
  /// The new badge comes out from behind the old one.
  void Rise();
  /// The old badge sinks, and the one below it takes over.
  void Fall();

  bool _is_read = false;
  Data::ELeague _old{};
  Data::ELeague _new{};
  Engine::Ref<Engine::Object> _panel = Child("Panel");
  Engine::Ref<Engine::Image> _plaque = Child("Plaque");
  Engine::Ref<Engine::Text> _message = Child("Message");
  Engine::Ref<LeaderboardView> _table = Child("Table");
  Engine::Ref<Engine::Object> _missed = Child("Missed");
  Engine::Ref<Engine::Button> _continue = Child("Continue");

  Engine::Ref<Engine::Image> _badge = Child("Badge");  // for players who stay in their league
  Engine::Ref<Engine::Image> _lower = Child("Lower");
  Engine::Ref<Engine::Image> _higher = Child("Higher");
  Engine::Ref<Engine::Image> _way = Child("Way");
  Engine::Ref<Engine::Particles> _effects = Child("Effects");
};

}  // namespace Glintara::Views::League
