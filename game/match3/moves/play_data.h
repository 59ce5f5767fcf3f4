#pragma once

#include <string>
#include <vector>

#include "game/match3/moves/booster_calculator.h"
#include "game/match3/moves/booster_type_fwd.h"

namespace Glintara::Core::Match3 {

/// What a move did: the log to play back, the board it left, and what it earned.
struct PlayData {
  MeterCounts BoosterFillCounts;
  std::vector<int> BoardLastState;  // one encoded tile each
  bool HasExtraMove = false;
  std::vector<int> Moves;  // the command log
  int Score = 0;
  bool IsValid = false;  // the move changed the board
  EBoosterType UsedBoosterType{};
  int TotalTime = 0;    // how long the booster's animation takes, in milliseconds
  bool HasTap = false;  // the player has tapped a power-up

  bool HasAnyMoves() const { return !Moves.empty(); }

  /// For log lines.
  std::string ToString() const;

  /// Whether the move of this command log hit a mine, which forfeits what it earned.
  static bool HitsMineObstacle(const std::vector<int>& log);
  /// Takes the record of the mine out of a command log.
  static void ClearHitsMineObstacleCommand(std::vector<int>& log);
};

}  // namespace Glintara::Core::Match3
