#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/runtime/current.h"
#include "game/match3/moves/booster_type_fwd.h"
#include "game/shell/models/booster_response.h"

namespace Glintara::Network::Socket::Response {
struct UserInventory;
}  // namespace Glintara::Network::Socket::Response

namespace Glintara::Data {

using Core::Match3::EBoosterType;

/// How a booster is shown to players.
struct BoosterData {
  std::string Image;
  std::string Title;
  std::string Info;
  /// The lit ground under its picture, in the colour of its class.
  std::string Slot;
};

/// The boosters that there are, how many the player has, and which ones come along to the next
/// match. Of those that are marked as default, everybody has enough.
class BoostersModel {
 public:
  static BoostersModel& Current() { return *Engine::current<BoostersModel>; }

  /// Also resets the choice to the default boosters.
  void SetBoostersResponse(BoosterResponse response);
  /// Sets how many boosters the player has. Without an inventory, they have none.
  void SetInventory(const std::optional<Network::Socket::Response::UserInventory>& inventory);

  // In the order in which they are shown.
  const std::vector<Booster>& GetSortedAttackBoosters() const { return _attack_boosters; }
  const std::vector<Booster>& GetSortedScoreBoosters() const { return _score_boosters; }

  /// Returns the default attack booster when there is no such booster.
  const Booster& GetBooster(EBoosterType booster) const;
  /// One that this version of the game doesn't know looks like the default attack booster.
  BoosterData GetBoosterData(EBoosterType booster) const;
  int GetBoosterCount(EBoosterType booster) const;

  // Choose a booster for the next match. False when the player doesn't have it.
  bool TrySetAttackBooster(EBoosterType booster);
  bool TrySetScoreBooster(EBoosterType booster);

  EBoosterType SelectedAttackBooster() const { return _selected_attack_booster; }
  EBoosterType SelectedScoreBooster() const { return _selected_score_booster; }
  static EBoosterType SelectedDefenceBooster();

  // A pack of `ShopCountFactor` boosters costs `ShopPriceFactor` times the price of one.
  int ShopCountFactor() const { return _shop_count_factor; }
  float ShopPriceFactor() const { return _shop_price_factor; }

 private:
  bool IsAvailable(EBoosterType booster, BoosterClass type) const;

  std::vector<Booster> _attack_boosters;
  std::vector<Booster> _score_boosters;
  std::map<EBoosterType, Booster> _boosters;
  std::map<EBoosterType, int> _inventory;
  EBoosterType _default_attack_booster{};
  EBoosterType _default_score_booster{};
  EBoosterType _selected_attack_booster{};
  EBoosterType _selected_score_booster{};
  int _shop_count_factor = 0;
  float _shop_price_factor = 0;

  Engine::MakeCurrent<BoostersModel> _current{*this};
};

}  // namespace Glintara::Data
