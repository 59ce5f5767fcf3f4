#pragma once

#include "engine/runtime/current.h"
#include "game/duel/game_data.h"
#include "game/match3/moves/booster_calculator.h"

namespace Glintara::Data {

/// One player's boosters, and the meters that have to be full before they can be used.
class PlayerBoosters {
 public:
  PlayerBoosters() = default;
  PlayerBoosters(const ChosenBoosters& selected, const Core::Match3::MeterCounts& sizes,
                 const Core::Match3::MeterCounts& collected);

  const ChosenBoosters& Selected() const { return _selected; }
  const Core::Match3::MeterCounts& Sizes() const { return _sizes; }
  const Core::Match3::MeterCounts& Collected() const { return _meters.Collected(); }

  /// How many stones the meters still take.
  Core::Match3::MeterCounts Room() const { return _sizes - Collected(); }
  void Collect(const Core::Match3::MeterCounts& stones) { _meters.Reset(Collected() + stones); }
  /// Adds a stone to its meter. False when there is no room for it.
  bool TryToCollect(Core::Match3::EItemType stone) { return _meters.TryToCollect(stone); }

  bool CanUse(Core::Match3::EBoosterType booster) const;
  /// Empties the meter.
  void Use(Core::Match3::EBoosterType booster);

 private:
  ChosenBoosters _selected;
  Core::Match3::MeterCounts _sizes;
  Core::Match3::BoosterCalculator _meters{_sizes};
};

/// The boosters of both players.
class BoosterManager {
 public:
  static BoosterManager& Current() { return *Engine::current<BoosterManager>; }

  PlayerBoosters Mine;
  PlayerBoosters Theirs;

  void Update(const GameData& match);

 private:
  Engine::MakeCurrent<BoosterManager> _current{*this};
};

}  // namespace Glintara::Data
