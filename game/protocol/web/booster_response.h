#pragma once

#include <vector>

#include "game/match3/moves/booster_type_fwd.h"

namespace Glintara::Data {

using Core::Match3::BoosterClass;

/// A kind of booster.
struct Booster {
  Core::Match3::EBoosterType Id{};
  BoosterClass Type{};
  int CoinPrice = 0;
  int ActivationAmount = 0;  // stones that fill its meter
  int InventoryOrder = 0;
  bool IsDefault = false;  // everybody has enough of it
  int EpisodeIndex = 0;    // the one that unlocks it

  static void Members(auto& r, auto&& member) {
    member("i", r.Id);
    member("t", r.Type);
    member("p", r.CoinPrice);
    member("a", r.ActivationAmount);
    member("o", r.InventoryOrder);
    member("d", r.IsDefault);
    member("e", r.EpisodeIndex);
  }
};

/// All boosters that there are.
struct BoosterResponse {
  int CountFactor = 0;
  float PriceFactor = 0;
  std::vector<Booster> Boosters;

  static void Members(auto& r, auto&& member) {
    member("x", r.CountFactor);
    member("m", r.PriceFactor);
    member("l", r.Boosters);
  }
};

struct BuyBoosterWithCoinRequest {
  int Error = 0;
  int PurchaseId = 0;
  Core::Match3::EBoosterType BoosterId{};
  int Amount = 0;

  static void Members(auto& r, auto&& member) {
    member("error", r.Error);
    member("p", r.PurchaseId);
    member("b", r.BoosterId);
    member("a", r.Amount);
  }
};

}  // namespace Glintara::Data
