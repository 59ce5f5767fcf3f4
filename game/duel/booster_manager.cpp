/*
 * Tells whether a booster may be used, empties its meter after use, and sorts a match's data into
 * the user's boosters and the rival's. CanUse and Use both find the meter through MeterOf, by the
 * booster's class. Update builds both players anew, so what their meters held before is replaced
 * by the counts in the match.
 */
#include "game/duel/booster_manager.h"

#include "game/match3/moves/booster_type.h"

namespace Glintara::Data {

namespace {

using Core::Match3::BoosterClass;
using Core::Match3::EBoosterType;
using Core::Match3::MeterCounts;

/// The meter of the booster's class.
int MeterCounts::* MeterOf(EBoosterType booster) {
  const auto found = Core::Match3::FactsOf(booster).Class;
  // Without a class there is no meter. Callers must test for null before they apply the pointer.
  if (!found) return nullptr;
  switch (*found) {
    case BoosterClass::Attack:
      return &MeterCounts::Attack;
    case BoosterClass::Score:
      return &MeterCounts::Score;
    case BoosterClass::Defence:
      return &MeterCounts::Defence;
  }
  return nullptr;
}

}  // namespace

PlayerBoosters::PlayerBoosters(const ChosenBoosters& selected, const MeterCounts& sizes,
                               const MeterCounts& collected)
    : _selected(selected), _sizes(sizes) {
  _meters.Reset(collected);
}

bool PlayerBoosters::CanUse(EBoosterType booster) const {
  const auto meter = MeterOf(booster);
  // Full means equal to the size: with a size of 3, a count of 3 allows the booster and 2 doesn't.
  return meter && Collected().*meter == _sizes.*meter;
}

void PlayerBoosters::Use(EBoosterType booster) {
  const auto meter = MeterOf(booster);
  if (!meter) return;
  // Reset takes all three counts, so the other two are handed back unchanged.
  MeterCounts collected = Collected();
  collected.*meter = 0;
  _meters.Reset(collected);
}

void BoosterManager::Update(const GameData& match) {
  const auto of_player = [&](int position) {
    return PlayerBoosters(match.SelectedBoosters[position], match.ActivationCosts[position],
                          match.BoosterFillCounts[position]);
  };
  Mine = of_player(match.MyPosition);
  Theirs = of_player(match.TheirPosition());
}

}  // namespace Glintara::Data
