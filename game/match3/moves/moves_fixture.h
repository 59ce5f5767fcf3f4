/*
 * Turns command logs into text or single commands, so that tests can compare moves with short
 * strings. `Describe` decodes the whole log and sends each command through `CommandText`, a
 * visitor that needs an overload for each kind of command, or it won't compile. `CommandAt`
 * decodes a log the same way, but hands back one command with its fields. In both, a log that
 * can't be decoded throws, which fails the test.
 */
#pragma once

#include <span>
#include <string>
#include <variant>
#include <vector>

#include "core/text/text.h"
#include "game/match3/moves/board_command.h"
#include "game/match3/moves/board_command_reader.h"
#include "game/match3/moves/booster_type.h"

namespace Glintara::Core::Match3 {

/// Where a blast hits, in order.
inline std::vector<int> TilesOf(std::span<const PowerUpBlastData> blasted) {
  // A tile that is hit twice is listed twice.
  std::vector<int> tiles;
  for (const PowerUpBlastData& hit : blasted) tiles.push_back(hit.TileIndex);
  return tiles;
}

/// Commands in words: "27 <> 35" is a swap, "36 > 28" a fall, "58 Green" a new stone, and "Bomb 9:
/// 8 10(Ice)" a bomb that hits two tiles, one of them under ice.
class CommandText {
 public:
  std::string operator()(const SpawnCommand& spawn) const {
    return Format("{0} {1}", spawn.Tile, spawn.Item);
  }
  std::string operator()(const ShiftCommand& shift) const {
    return Format("{0} > {1}", shift.FromTile, shift.ToTile);
  }
  std::string operator()(const MatchResult& match) const {
    std::vector<int> tiles(match.Tiles.begin(), match.Tiles.end());
    // A -1 is a slot without a tile. Tiles 3, 4, 5 and -1 without a pivot read "match 3 4 5".
    std::erase(tiles, -1);
    if (match.PivotTile < 0) return "match" + Join(tiles);
    return Format("merge{0}: {1} {2}", Join(tiles), match.PivotTile, match.SpawnedItem);
  }
  std::string operator()(const SwipeCommand& swipe) const {
    return Format(swipe.IsValid ? "{0} <> {1}" : "{0} >< {1}", swipe.StartTile, swipe.EndTile);
  }
  std::string operator()(const TriggerPowerUpCommand& trigger) const {
    // `Join` starts each tile with a space, so none is needed after the colon.
    return Format("{0} {1}:{2}", trigger.PowerUp, trigger.Tile, Join(trigger.Blasted));
  }
  std::string operator()(const TriggerComboCommand& combo) const {
    return Format("combo {0} {1}:{2}", combo.StartTile, combo.EndTile, Join(combo.Blasted));
  }
  std::string operator()(const UseBoosterCommand& use) const {
    return Format("{0} {1}:{2}", use.Booster, use.Tile, Join(use.Blasted));
  }
  std::string operator()(const ShuffleCommand&) const { return "shuffle"; }
  std::string operator()(const RemoveObstaclesCommand&) const { return "remove obstacles"; }
  std::string operator()(const HitMineObstacleCommand&) const { return "mine"; }

 private:
  template <class... Arguments>
  static std::string Format(std::string_view format, const Arguments&... arguments) {
    // Needs the full name: plain `Format` would find this member again and call itself without
    // end.
    return Qorvel::Core::Format(format, arguments...);
  }
  static std::string Join(const std::vector<PowerUpBlastData>& blasted) {
    std::string text;
    for (const PowerUpBlastData& hit : blasted) {
      text += Format(" {0}", hit.TileIndex);
      if (hit.ObstacleType != EObstacleType::None) text += Format("({0})", hit.ObstacleType);
    }
    return text;
  }
  static std::string Join(const std::vector<int>& tiles) {
    std::string text;
    for (const int tile : tiles) text += ' ' + std::to_string(tile);
    return text;
  }
};

/// The commands of a log, each in words.
inline std::vector<std::string> Describe(const std::vector<int>& log) {
  const std::vector<BoardCommand> commands = ReadBoardCommands(log).SuccessOrThrow();
  std::vector<std::string> texts;
  for (const BoardCommand& command : commands) {
    texts.push_back(std::visit(CommandText(), command));
  }
  return texts;
}

/// The command at a place of a log, which has to be of that kind.
template <class Command>
Command CommandAt(const std::vector<int>& log, std::size_t place) {
  // `place` counts commands, not the numbers of the log. A place past the end throws, and so does
  // a command of another kind. The result is a copy, since the decoded list is gone after this
  // line.
  return std::get<Command>(ReadBoardCommands(log).SuccessOrThrow().at(place));
}

}  // namespace Glintara::Core::Match3
