/*
 * Keeps the boosters on offer, the amounts that the player owns and the choice for each class. A
 * new offer puts every shelf back to its default, while a new inventory does so only where the
 * chosen booster has run out. Select changes a choice and announces it by a signal; lookups of
 * unknown boosters fall back instead of failing.
 */
#include "game/shell/models/boosters_model.h"

#include <algorithm>

#include "core/signals/signal_bus.h"
#include "core/text/enum_name.h"
#include "core/text/text.h"
#include "engine/runtime/plain_text.h"
#include "engine/storage/texts.h"
#include "game/match3/moves/booster_type.h"
#include "game/protocol/messages/player_responses.h"
#include "game/shell/signals/lobby_signals.h"

namespace Glintara::Data {

using Core::Match3::FactsOf;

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
  for (Shelf& shelf : _shelves) shelf.Boosters.clear();
  // Sorted before the shelves are filled, so each shelf is in inventory order too. The response
  // was taken by value, so this sorts the model's own copy.
  std::ranges::sort(response.Boosters, {}, &Booster::InventoryOrder);
  for (const Booster& booster : response.Boosters) {
    const auto booster_class = FactsOf(booster.Id).Class;
    // A booster without a class has no shelf. Leaving it out of the map as well is what lets
    // Select use the class of a found booster unchecked.
    if (!booster_class) continue;
    _boosters[booster.Id] = booster;
    Shelf& shelf = _shelves[static_cast<std::size_t>(*booster_class)];
    shelf.Boosters.push_back(booster);
    if (booster.IsDefault) shelf.Default = booster.Id;
  }
  for (Shelf& shelf : _shelves) shelf.Selected = shelf.Default;
}

// No inventory, or one without boosters, counts as owning none: every shelf then returns to its
// default.
void BoostersModel::SetInventory(
    const std::optional<Network::Socket::Response::UserInventory>& inventory) {
  _inventory.clear();
  if (inventory && inventory->Boosters) {
    for (const auto& item : *inventory->Boosters) {
      _inventory[static_cast<EBoosterType>(item.BoosterId)] = item.Amount;
    }
  }
  for (Shelf& shelf : _shelves) {
    if (GetBoosterCount(shelf.Selected) == 0) shelf.Selected = shelf.Default;
  }
}

std::vector<EBoosterType> BoostersModel::GetEpisodeBoosters(int episode) const {
  std::vector<EBoosterType> unlocked;
  for (const BoosterClass of : {BoosterClass::Attack, BoosterClass::Score}) {
    for (const Booster& booster : GetSortedBoosters(of)) {
      if (booster.EpisodeIndex == episode) unlocked.push_back(booster.Id);
    }
  }
  return unlocked;
}

const Booster& BoostersModel::GetBooster(EBoosterType booster) const {
  static const Booster Unknown;
  auto found = _boosters.find(booster);
  // An unknown booster is answered with the first shelf's default, and with a blank one if that is
  // unknown too. The blank one is static, so the returned reference stays valid.
  if (found == _boosters.end()) found = _boosters.find(_shelves.front().Default);
  return found == _boosters.end() ? Unknown : found->second;
}

BoosterData BoostersModel::GetBoosterData(EBoosterType booster) const {
  // Taken before the fallback below: a booster that isn't built gets the picture and texts of the
  // default, but keeps the slot of its own class.
  const std::string slot = SlotOf(FactsOf(booster).Class);
  if (!FactsOf(booster).IsBuilt()) booster = _shelves.front().Default;
  if (!FactsOf(booster).IsBuilt()) return {};
  const std::string name = Engine::InLowerCase(Qorvel::Core::EnumName(booster));
  return {.Image = "booster_" + name,
          .Title = Engine::Texts::Current().Get("Boosters/" + name),
          .Info = Engine::Texts::Current().Get("Boosters/" + name + "_info"),
          .Slot = slot};
}

int BoostersModel::GetBoosterCount(EBoosterType booster) const {
  const auto found = _inventory.find(booster);
  // A negative amount counts as 0, like a booster that isn't in the inventory.
  return found == _inventory.end() ? 0 : std::max(found->second, 0);
}

void BoostersModel::Select(EBoosterType booster) {
  const auto found = _boosters.find(booster);
  if (found == _boosters.end()) return;
  // The default can be chosen even when the player owns none.
  if (!found->second.IsDefault && GetBoosterCount(booster) == 0) return;
  _shelves[static_cast<std::size_t>(*FactsOf(booster).Class)].Selected = booster;
  Pennoro::Core::Signals::SignalBus::Get<Config::SelectedBoosterChangeSignal>().Emit(booster);
}

ChosenBoosters BoostersModel::Selected() const {
  // The third booster isn't a choice: it is Shield whatever is selected.
  return {Selected(BoosterClass::Attack), Selected(BoosterClass::Score), EBoosterType::Shield};
}

}  // namespace Glintara::Data
