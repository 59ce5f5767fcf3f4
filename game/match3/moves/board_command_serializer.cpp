/*
 * Turns each change to a board into a record at the end of a vector that the caller owns and must
 * keep alive. Records with fixed arguments go through `Write` and blasts through `WriteBlast`,
 * while merges and shuffles, whose length varies, are appended directly. Nothing is sorted or
 * checked here: the order of the calls is the order of the log.
 */
#include "game/match3/moves/board_command_serializer.h"

#include <algorithm>
#include <iterator>

namespace Glintara::Core::Match3 {

using enum EBoardCommandType;

void BoardCommandSerializer::SerializeSpawnCommand(int tile, EItemType item) {
  Write(Spawn, {tile, static_cast<int>(item)});
}

void BoardCommandSerializer::SerializeShiftCommand(int from_tile, int to_tile) {
  Write(Shift, {from_tile, to_tile});
}

// A plain match needs only its three tiles. A merge also tells its pattern, the new power-up and
// where that appears: pattern 6 with item 9 on tile 44 gives 4 6 9 44, then the tiles 45 46 44 43,
// then 255.
void BoardCommandSerializer::SerializeAutoMatch(const MatchResult& match) {
  if (MatchPatternUtils::CanBlast(match.PatternType)) {
    Write(AutoMatch, {match.Tiles[0], match.Tiles[1], match.Tiles[2]});
    return;
  }
  _log.insert(_log.end(), {static_cast<int>(AutoMerge), static_cast<int>(match.PatternType),
                           static_cast<int>(match.SpawnedItem), match.PivotTile});
  // Unused places in `Tiles` are negative and must stay out of the log.
  std::copy_if(match.Tiles.begin(), match.Tiles.end(), std::back_inserter(_log),
               [](int tile) { return tile >= 0; });
  _log.push_back(Separator);
}

void BoardCommandSerializer::SerializeSwipeCommand(int start_tile, int end_tile, bool is_valid) {
  Write(is_valid ? ValidSwipe : InvalidSwipe, {start_tile, end_tile});
}

void BoardCommandSerializer::SerializeTriggerPowerUpCommand(int tile, EItemType power_up,
                                                            const BlastList& blasted) {
  WriteBlast(TriggerPowerUp, tile, static_cast<int>(power_up), blasted);
}

void BoardCommandSerializer::SerializeTriggerComboCommand(int start_tile, int end_tile,
                                                          const BlastList& blasted) {
  WriteBlast(TriggerCombo, start_tile, end_tile, blasted);
}

void BoardCommandSerializer::SerializeUseBoosterCommand(EBoosterType booster, int tile,
                                                        const BlastList& blasted) {
  WriteBlast(UseBooster, static_cast<int>(booster), tile, blasted);
}

void BoardCommandSerializer::SerializeShuffle(const BoardState& board) {
  _log.push_back(static_cast<int>(Shuffle));
  board.AppendSerialized(_log);
  _log.push_back(Separator);
}

void BoardCommandSerializer::SerializeRemoveObstaclesCommand() {
  Write(RemoveObstacles, {});
}

void BoardCommandSerializer::SerializeHitMineObstacleCommand() {
  Write(HitMineObstacle, {});
}

void BoardCommandSerializer::Write(EBoardCommandType type, std::initializer_list<int> arguments) {
  _log.push_back(static_cast<int>(type));
  _log.insert(_log.end(), arguments);
  _log.push_back(Separator);
}

// Each tile adds three numbers, so a reader finds the end of the list only by the separator.
// Power-up 7 on tile 9 that hits tiles 8 and 10 gives 7 9 7, then 8 1 0, then 10 3 1, then 255.
void BoardCommandSerializer::WriteBlast(EBoardCommandType type, int argument1, int argument2,
                                        const BlastList& blasted) {
  _log.insert(_log.end(), {static_cast<int>(type), argument1, argument2});
  for (const PowerUpBlastData& tile : blasted) {
    _log.insert(_log.end(), {tile.TileIndex, static_cast<int>(tile.ItemType),
                             static_cast<int>(tile.ObstacleType)});
  }
  _log.push_back(Separator);
}

}  // namespace Glintara::Core::Match3
