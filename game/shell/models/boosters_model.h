#pragma once

#include <array>
#include <cstddef>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/runtime/current.h"
#include "game/match3/moves/chosen_boosters.h"
#include "game/protocol/web/booster_response.h"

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

  /// All of a class, in the order in which they are shown.
  const std::vector<Booster>& GetSortedBoosters(BoosterClass of) const {
    return _shelves[static_cast<std::size_t>(of)].Boosters;
  }

  /// Those that the episode unlocks, for attacks first.
  std::vector<EBoosterType> GetEpisodeBoosters(int episode) const;
  /// Returns the default attack booster when there is no such booster.
  const Booster& GetBooster(EBoosterType booster) const;
  /// One that this version of the game doesn't know looks like the default attack booster.
  BoosterData GetBoosterData(EBoosterType booster) const;
  int GetBoosterCount(EBoosterType booster) const;

  /// Chooses a booster for the next match, if the player has it.
  void Select(EBoosterType booster);
  ChosenBoosters Selected() const;
  EBoosterType Selected(BoosterClass of) const {
    return _shelves[static_cast<std::size_t>(of)].Selected;
  }

  // A pack of `ShopCountFactor` boosters costs `ShopPriceFactor` times the price of one.
  int ShopCountFactor() const { return _shop_count_factor; }
  float ShopPriceFactor() const { return _shop_price_factor; }

 private:
  struct Shelf {
    std::vector<Booster> Boosters;
    EBoosterType Default{};
    EBoosterType Selected{};
  };

  std::array<Shelf, 3> _shelves;  // one for each class
  std::map<EBoosterType, Booster> _boosters;
  std::map<EBoosterType, int> _inventory;
  int _shop_count_factor = 0;
  float _shop_price_factor = 0;

  Engine::MakeCurrent<BoostersModel> _current{*this};
};

}  // namespace Glintara::Data
