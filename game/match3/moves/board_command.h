#pragma once

#include <string>
#include <variant>
#include <vector>

#include "game/match3/moves/booster_type_fwd.h"
#include "game/match3/moves/power_up_blast_data.h"
#include "game/match3/tiles/match_result.h"
#include "game/match3/tiles/tile.h"

namespace Glintara::Core::Match3 {

// The commands of a log, which tells all that happens to a board in a move.

/// A new item appears.
struct SpawnCommand {
  int Tile = 0;
  EItemType Item = EItemType::None;

  std::string ToString() const;
};

/// An item falls.
struct ShiftCommand {
  int FromTile = 0;
  int ToTile = 0;

  std::string ToString(EItemType item) const;
};

/// Two neighbours change places, and change back if the swap isn't valid.
struct SwipeCommand {
  int StartTile = 0;
  int EndTile = 0;
  bool IsValid = false;
};

struct TriggerPowerUpCommand {
  int Tile = 0;
  EItemType PowerUp = EItemType::None;
  std::vector<PowerUpBlastData> Blasted;
};

/// The two power-ups of the swipe before go off together.
struct TriggerComboCommand {
  int StartTile = 0;
  int EndTile = 0;
  /// The tiles that are hit, with what lies there. Where the combo brings a power-up to a tile, the
  /// entry has that power-up instead of the stone.
  std::vector<PowerUpBlastData> Blasted;
};

struct UseBoosterCommand {
  EBoosterType Booster{};
  int Tile = 0;  // that the player aimed at
  /// The tiles that are hit, with the obstacles that were there before, even where an attack
  /// booster puts new ones.
  std::vector<PowerUpBlastData> Blasted;
};

struct ShuffleCommand {
  std::vector<Tile> Tiles;  // only with their items and obstacles
};

struct RemoveObstaclesCommand {};

/// The next command touches a mine, which forfeits what the move earns.
struct HitMineObstacleCommand {};

/// A `MatchResult` from a log has no `MatchItemType`: the stones on the board tell the color.
using BoardCommand = std::variant<SpawnCommand, ShiftCommand, MatchResult, SwipeCommand,
                                  TriggerPowerUpCommand, TriggerComboCommand, UseBoosterCommand,
                                  ShuffleCommand, RemoveObstaclesCommand, HitMineObstacleCommand>;

}  // namespace Glintara::Core::Match3
