#pragma once

#include <vector>

#include "engine/runtime/lifetime.h"
#include "engine/runtime/task.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/objects/template.h"
#include "engine/stage/touch/button.h"
#include "framework/screens/popup_with_answer.h"
#include "game/meta/league/chest/chest_view.h"
#include "game/meta/league/chest/gift_view.h"
#include "game/shell/models/league_model.h"

namespace Glintara::Views::League {

enum class ChestAnswer { Claimed };

/// "Popup - LeagueReward" is the chest that a league has brought. The player taps it open, sees one
/// gift after the other, and takes them all.
class LeagueRewardPopup final : public Qtr::Popups::PopupWithAnswer<ChestAnswer> {
 public:
  /// There must be something in the chest.
  void SetData(const Data::LeagueRewardClaimResponse& claim);

 protected:
  void OnStart() override;

 private:
  Engine::Task<> Present();
  Engine::Task<> ShowGift(std::size_t index, std::size_t count);
  /// Waits for a tap. Earlier taps don't count.
  Engine::Task<> NextTap();
  static Engine::Handle Invite(Engine::Text& hint);

  Data::LeagueRewardClaimResponse _claim{.Rewards = std::vector<Data::LeagueReward>(1)};
  std::vector<Data::RewardData> _rewards;
  Engine::Ref<Engine::Object> _rays = Child("Rays");  // behind the chest or the gift
  Engine::Ref<ChestView> _chest = Child("Chest");
  Engine::Ref<Engine::Object> _places = Child("Gifts");  // the middle of the first row of gifts
  Engine::Template _gift = Child("Gift");
  std::vector<Engine::Ref<GiftView>> _gifts;
  Engine::Ref<Engine::Button> _tap = Child("Tap");
  Engine::Ref<Engine::Text> _tap_to_open = Child("TapToOpen");
  Engine::Ref<Engine::Text> _tap_to_claim = Child("TapToClaim");
};

}  // namespace Glintara::Views::League
