#pragma once

#include <initializer_list>
#include <vector>

#include "game/match3/moves/blast_list.h"
#include "game/match3/moves/booster_type_fwd.h"
#include "game/match3/tiles/board_state.h"
#include "game/match3/tiles/match_result.h"

namespace Glintara::Core::Match3 {

/// The types of commands. The server and the rival's client know them by these numbers.
enum class EBoardCommandType {
  None,
  Spawn,
  Shift,
  AutoMatch,
  AutoMerge,
  ValidSwipe,
  InvalidSwipe,
  TriggerPowerUp,
  TriggerCombo,
  UseBooster,
  Shuffle,
  RemoveObstacles,
  HitMineObstacle,
};

/// Writes the command log of a move: everything that happens to the board, in order, as the numbers
/// that go to the server and to the rival's screen. A record is its command type, its arguments and
/// a separator, which no argument ever equals.
class BoardCommandSerializer {
 public:
  static constexpr int Separator = 255;

  /// Writes the commands to the end of `log`.
  explicit BoardCommandSerializer(std::vector<int>& log) : _log(log) {}

  void SerializeSpawnCommand(int tile, EItemType item);
  void SerializeShiftCommand(int from_tile, int to_tile);
  void SerializeAutoMatch(const MatchResult& match);
  void SerializeSwipeCommand(int start_tile, int end_tile, bool is_valid);
  void SerializeTriggerPowerUpCommand(int tile, EItemType power_up, const BlastList& blasted);
  void SerializeTriggerComboCommand(int start_tile, int end_tile, const BlastList& blasted);
  void SerializeUseBoosterCommand(EBoosterType booster, int tile, const BlastList& blasted);
  void SerializeShuffle(const BoardState& board);
  void SerializeRemoveObstaclesCommand();
  void SerializeHitMineObstacleCommand();

 private:
  void Write(EBoardCommandType type, std::initializer_list<int> arguments);
  void WriteBlast(EBoardCommandType type, int argument1, int argument2, const BlastList& blasted);

  std::vector<int>& _log;
};

}  // namespace Glintara::Core::Match3
