/*
 * Turns the numbers of a command log into typed commands. ReadBoardCommands lets a LogReader take
 * one command after another: its type, the arguments that belong to this type, and a separator.
 * Each number is checked against its range before it becomes a tile or an enum value. The first
 * one that doesn't fit ends the reading with an error that names its place, and no commands are
 * returned.
 */
#include "game/match3/moves/board_command_reader.h"

#include <algorithm>
#include <cstddef>
#include <optional>

#include "core/text/text.h"
#include "game/match3/moves/board_command_serializer.h"
#include "game/match3/moves/booster_type.h"
#include "game/match3/tiles/board_grid.h"
#include "game/match3/tiles/tile_serialize_utils.h"

namespace Glintara::Core::Match3 {

using Qorvel::Core::Format;
using Qorvel::Core::Util::Fail;
using Qorvel::Core::Util::Failure;
using Qorvel::Core::Util::Result;

namespace {

// Moves through the log from front to back. The Take methods check and consume single numbers, and
// the Read methods put them together.
class LogReader {
 public:
  explicit LogReader(std::span<const int> log) : _log(log), _rest(log) {}

  bool IsAtEnd() const { return _rest.empty(); }

  Result<BoardCommand, std::string> ReadCommand() {
    // HitMineObstacle has to stay the highest command type, or those above it would be refused.
    const auto type = TRY(Take(EBoardCommandType::HitMineObstacle));
    BoardCommand command = TRY(ReadArguments(type));
    // Catches arguments that go on too long as well as a log that ends without a separator.
    if (!IsAtSeparator()) return Refuse("More numbers than the command has");
    _rest = _rest.subspan(1);
    return command;
  }

 private:
  // At most every tile, and the target of a propeller a second time.
  static constexpr TileCounts AnyTiles{0, MatchGrid.TileCount() + 1};

  Result<BoardCommand, std::string> ReadArguments(EBoardCommandType type) {
    switch (type) {
      case EBoardCommandType::Spawn:
        // Values in braces are evaluated from left to right, so the order of the fields here is
        // the order of the numbers in the log. The same holds for the other commands below.
        return SpawnCommand{.Tile = TRY(TakeTile()), .Item = TRY(TakeItem())};
      case EBoardCommandType::Shift:
        return ShiftCommand{.FromTile = TRY(TakeTile()), .ToTile = TRY(TakeTile())};
      case EBoardCommandType::AutoMatch:
        return ReadMatch();
      case EBoardCommandType::AutoMerge:
        return ReadMerge();
      case EBoardCommandType::ValidSwipe:
      case EBoardCommandType::InvalidSwipe:
        return SwipeCommand{.StartTile = TRY(TakeTile()),
                            .EndTile = TRY(TakeTile()),
                            .IsValid = type == EBoardCommandType::ValidSwipe};
      case EBoardCommandType::TriggerPowerUp:
        return TriggerPowerUpCommand{.Tile = TRY(TakeTile()),
                                     .PowerUp = TRY(TakePowerUp()),
                                     .Blasted = TRY(ReadBlast(AnyTiles))};
      case EBoardCommandType::TriggerCombo:
        return TriggerComboCommand{.StartTile = TRY(TakeTile()),
                                   .EndTile = TRY(TakeTile()),
                                   .Blasted = TRY(ReadBlast(AnyTiles))};
      case EBoardCommandType::UseBooster: {
        // Read before the rest, because the booster decides how many tiles its blast may have.
        // This relies on the last entry of AllBoosters having the highest type.
        const auto booster = TRY(Take(AllBoosters.back().Type));
        return UseBoosterCommand{.Booster = booster,
                                 .Tile = TRY(TakeTile()),
                                 .Blasted = TRY(ReadBlast(FactsOf(booster).Tiles))};
      }
      case EBoardCommandType::Shuffle:
        return ReadShuffle();
      case EBoardCommandType::RemoveObstacles:
        return RemoveObstaclesCommand();
      case EBoardCommandType::HitMineObstacle:
        return HitMineObstacleCommand();
      case EBoardCommandType::None:
        break;
    }
    return Refuse("No command");
  }

  // A plain match has no pattern in the log. The first two tiles tell it: in the same row they
  // make it horizontal, otherwise vertical.
  Result<BoardCommand, std::string> ReadMatch() {
    MatchResult match;
    for (int i = 0; i < 3; ++i) match.Tiles[i] = TRY(TakeTile());
    const bool is_row =
        MatchGrid.CellOf(match.Tiles[0]).Row == MatchGrid.CellOf(match.Tiles[1]).Row;
    match.PatternType =
        is_row ? EMatchPatternType::Horizontal3Match : EMatchPatternType::Vertical3Match;
    return match;
  }

  Result<BoardCommand, std::string> ReadMerge() {
    MatchResult match;
    match.PatternType = TRY(Take(EMatchPatternType::LShapeMatch));
    if (!MatchPatternUtils::CanMerge(match.PatternType)) return Refuse("No shape that merges");
    match.SpawnedItem = TRY(TakePowerUp());
    match.PivotTile = TRY(TakeTile());
    // The first four tiles are required, so the separator is looked for only from the fifth on.
    // With four tiles in the log, the loop stops at i = 4 and the other places keep their
    // defaults.
    for (std::size_t i = 0; i < match.Tiles.size() && (i < 4 || !IsAtSeparator()); ++i) {
      match.Tiles[i] = TRY(TakeTile());
    }
    return match;
  }

  Result<BoardCommand, std::string> ReadShuffle() {
    ShuffleCommand shuffle;
    shuffle.Tiles.reserve(MatchGrid.TileCount());
    // The grid sets the count, so no separator is searched for. The end of the log has to be ruled
    // out before `front`, which an empty span doesn't allow.
    for (int i = 0; i < MatchGrid.TileCount(); ++i) {
      const std::optional<Tile> tile =
          IsAtEnd() ? std::nullopt : TileSerializeUtils::Deserialize(_rest.front(), {});
      if (!tile) return Refuse("No such tile content");
      shuffle.Tiles.push_back(*tile);
      _rest = _rest.subspan(1);
    }
    return shuffle;
  }

  Result<std::vector<PowerUpBlastData>, std::string> ReadBlast(TileCounts counts) {
    // Each hit has three numbers, up to the separator or the end of the log. The division rounds
    // down: 7 numbers make 2 hits, and ReadCommand refuses the one left over. The size is checked
    // before memory is reserved for it.
    const auto size =
        (std::ranges::find(_rest, BoardCommandSerializer::Separator) - _rest.begin()) / 3;
    if (size < counts.Least || size > counts.Most) return Refuse("Blast of a wrong size");
    std::vector<PowerUpBlastData> blasted(size);
    for (PowerUpBlastData& hit : blasted) {
      hit.TileIndex = TRY(TakeTile());
      // Unlike TakeItem, this lets None pass, since a blast can hit a tile without an item.
      hit.ItemType = TRY(Take(EItemType::SuperStone));
      hit.ObstacleType = TRY(Take(EObstacleType::Mine));
    }
    return blasted;
  }

  Result<int, std::string> TakeTile() { return TakeUpTo(MatchGrid.TileCount() - 1); }

  Result<EItemType, std::string> TakeItem() {
    const auto item = TRY(Take(EItemType::SuperStone));
    if (item == EItemType::None) return Refuse("No item");
    return item;
  }

  Result<EItemType, std::string> TakePowerUp() {
    const auto item = TRY(TakeItem());
    if (!ItemUtils::HasPowerUp(item)) return Refuse("No power-up");
    return item;
  }

  // `last` has to be the highest value of the enum, and the values must run from 0 without gaps.
  // Otherwise the cast could produce a value that the enum doesn't name.
  template <class Kind>
  Result<Kind, std::string> Take(Kind last) {
    return static_cast<Kind>(TRY(TakeUpTo(static_cast<int>(last))));
  }

  // On failure nothing is consumed, so Refuse reports the position of the offending number itself.
  Result<int, std::string> TakeUpTo(int highest) {
    if (IsAtEnd() || _rest.front() < 0 || _rest.front() > highest) {
      return Refuse("A number that can't be there");
    }
    const int number = _rest.front();
    _rest = _rest.subspan(1);
    return number;
  }

  bool IsAtSeparator() const {
    return !IsAtEnd() && _rest.front() == BoardCommandSerializer::Separator;
  }

  // The position is the count of numbers consumed so far: with 8 of 11 left, it is 3, counted from
  // 0.
  Failure<std::string> Refuse(const char* reason) const {
    return Fail(
        Format("{0}, at position {1} of the command log", reason, _log.size() - _rest.size()));
  }

  // Kept whole to work out positions in errors. Both spans only refer to the caller's numbers,
  // which must outlive the reader.
  std::span<const int> _log;
  std::span<const int> _rest;
};

}  // namespace

// All or nothing: one bad command discards those read before it. An empty log gives an empty list.
Result<std::vector<BoardCommand>, std::string> ReadBoardCommands(std::span<const int> log) {
  std::vector<BoardCommand> commands;
  // An estimate that only saves reallocations; 11 numbers reserve room for 3 commands.
  commands.reserve(log.size() / 4 + 1);  // most of them have four numbers
  LogReader reader(log);
  while (!reader.IsAtEnd()) commands.push_back(TRY(reader.ReadCommand()));
  return commands;
}

}  // namespace Glintara::Core::Match3
