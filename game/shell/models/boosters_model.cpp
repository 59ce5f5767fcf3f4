#include "game/shell/models/boosters_model.h"

#include <algorithm>
#include <utility>

#include "core/text/enum_name.h"
#include "core/text/text.h"
#include "engine/runtime/plain_text.h"
#include "engine/storage/texts.h"
#include "game/match3/moves/booster_type.h"
#include "game/protocol/messages/player_responses.h"

namespace Glintara::Data {

namespace {

std::string SlotOf(std::optional<BoosterClass> booster_class) {
  if (booster_class == BoosterClass::Attack) return "booster_slot_red";
  if (booster_class == BoosterClass::Score) return "booster_slot_blue";
  return "booster_slot_yellow";
}

}  // namespace

void BoostersModel::SetBoostersResponse(BoosterResponse response) {
  _shop_count_factor = response.CountFactor;
  _shop_price_factor = response.PriceFactor;
  _attack_boosters.clear();
  _score_boosters.clear();
  std::ranges::sort(response.Boosters, {}, &Booster::InventoryOrder);
  for (const Booster& booster : response.Boosters) {
    if (!Core::Match3::FactsOf(booster.Id).Class) continue;
    _boosters[booster.Id] = booster;
    if (booster.Type == BoosterClass::Attack) {
      _attack_boosters.push_back(booster);
      if (booster.IsDefault) _default_attack_booster = booster.Id;
    } else if (booster.Type == BoosterClass::Score) {
      _score_boosters.push_back(booster);
      if (booster.IsDefault) _default_score_booster = booster.Id;
    }
  }
  _selected_attack_booster = _default_attack_booster;
  _selected_score_booster = _default_score_booster;
}

void BoostersModel::SetInventory(
    const std::optional<Network::Socket::Response::UserInventory>& inventory) {
  _inventory.clear();
  if (inventory && inventory->Boosters) {
    for (const auto& item : *inventory->Boosters) {
      _inventory[static_cast<EBoosterType>(item.BoosterId)] = item.Amount;
    }
  }
  if (GetBoosterCount(_selected_attack_booster) == 0) {
    _selected_attack_booster = _default_attack_booster;
  }
  if (GetBoosterCount(_selected_score_booster) == 0) {
    _selected_score_booster = _default_score_booster;
  }
}

const Booster& BoostersModel::GetBooster(EBoosterType booster) const {
  static const Booster Unknown;
  auto found = _boosters.find(booster);
  if (found == _boosters.end()) found = _boosters.find(_default_attack_booster);
  return found == _boosters.end() ? Unknown : found->second;
}

BoosterData BoostersModel::GetBoosterData(EBoosterType booster) const {
  using Core::Match3::FactsOf;
  const std::string slot = SlotOf(FactsOf(booster).Class);
  if (!FactsOf(booster).IsBuilt()) booster = _default_attack_booster;
  if (!FactsOf(booster).IsBuilt()) return {};
  const std::string name = Engine::InLowerCase(Qorvel::Core::EnumName(booster));
  return {.Image = "booster_" + name,
          .Title = Engine::Texts::Current().Get("Boosters/" + name),
          .Info = Engine::Texts::Current().Get("Boosters/" + name + "_info"),
          .Slot = slot};
}

int BoostersModel::GetBoosterCount(EBoosterType booster) const {
  const auto found = _inventory.find(booster);
  return found == _inventory.end() ? 0 : std::max(found->second, 0);
}

EBoosterType BoostersModel::SelectedDefenceBooster() {
  return EBoosterType::Shield;
}

bool BoostersModel::IsAvailable(EBoosterType booster, BoosterClass type) const {
  const auto found = _boosters.find(booster);
  return found != _boosters.end() && found->second.Type == type &&
         (found->second.IsDefault || GetBoosterCount(booster) > 0);
}

bool BoostersModel::TrySetAttackBooster(EBoosterType booster) {
  const bool is_available = IsAvailable(booster, BoosterClass::Attack);
  if (is_available) _selected_attack_booster = booster;
  return is_available;
}

bool BoostersModel::TrySetScoreBooster(EBoosterType booster) {
  const bool is_available = IsAvailable(booster, BoosterClass::Score);
  if (is_available) _selected_score_booster = booster;
  return is_available;
}

}  // namespace Glintara::Data
