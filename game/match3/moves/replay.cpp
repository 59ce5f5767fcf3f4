#include "game/match3/moves/replay.h"

#include <algorithm>
#include <cstdlib>
#include <ranges>
#include <variant>
#include <vector>

#include "game/match3/moves/booster_trigger.h"
#include "game/match3/moves/combo_type.h"

namespace Glintara::Core::Match3 {

using Qorvel::Core::Util::Fail;
using Qorvel::Core::Util::Result;

namespace {

using Outcome = Result<std::string>;
using Blast = std::span<const PowerUpBlastData>;

TileSet TilesOf(Blast blasted) {
  TileSet tiles;
  for (const PowerUpBlastData& hit : blasted) tiles.Add(hit.TileIndex);
  return tiles;
}

/// Replays a single play.
class Performance {
 public:
  Performance(const BoardState& board, MatchFinder& match_finder, ScoreCalculator& score_calculator)
      : _play{.Board = board}, _match_finder(match_finder), _score_calculator(score_calculator) {}

  Result<ReplayedPlay, std::string> Run(std::span<const BoardCommand> commands) {
    for (const BoardCommand& command : commands) {
      TRY(std::visit([this](const auto& one) { return Apply(one); }, command));
      const bool announces_mine = std::holds_alternative<HitMineObstacleCommand>(command);
      if (!announces_mine && _play.HitsMine != _has_touched_mine) {
        return Fail("A mine and its command don't agree");
      }
    }
    TRY(EndChain());
    if (!_play.HitsMine && !_play.RemovesObstacles) {
      _play.Score = _score_calculator.TotalScore();
      if (_play.UsedBooster == EBoosterType::None) {
        _play.MeterFills = _score_calculator.MeterFills();
        _play.HasExtraMove = _has_merged;
      }
    }
    return _play;
  }

 private:
  Outcome Apply(const SpawnCommand& spawn) {
    TRY(EndChain());
    if (!_board.Spawners().Contains(spawn.Tile)) return Fail("Nothing spawns there");
    if (!_board.Empty().Contains(spawn.Tile)) return Fail("Spawn onto an item");
    _board.SetItem(spawn.Tile, spawn.Item);
    return Outcome::Success();
  }

  Outcome Apply(const ShiftCommand& shift) {
    TRY(EndChain());
    const Cell from = _board.Grid().CellOf(shift.FromTile);
    const Cell to = _board.Grid().CellOf(shift.ToTile);
    if (from.Row - to.Row != 1 || std::abs(from.Column - to.Column) > 1) {
      return Fail("Nothing falls that way");
    }
    if (!_board.CanMove(shift.FromTile)) return Fail("Nothing there can fall");
    if (!(_board.Empty() - _board.Blocked()).Contains(shift.ToTile)) return Fail("No room to fall");
    _board.SwapItems(shift.FromTile, shift.ToTile);
    return Outcome::Success();
  }

  Outcome Apply(const MatchResult& match) {
    TRY(EndChain());
    // The matches of a swap were found before its power-up went off, and still hold when that
    // blasted some of their stones.
    if (_matches.empty()) _matches = _match_finder.FindMatches(_board);
    const TileSet tiles = match.CoveredTiles();
    if (_matches.empty() || _matches.front().CoveredTiles() != tiles ||
        _matches.front().PatternType != match.PatternType) {
      return Fail("No such match");
    }
    const EItemType power_up = _matches.front().SpawnedItem;
    _matches = _matches.subspan(1);

    _score_calculator.Count(_board, tiles);
    for (const int tile : tiles - _board.Blocked()) _board.RemoveItem(tile);
    if (MatchPatternUtils::CanMerge(match.PatternType)) {
      if (!tiles.Contains(match.PivotTile)) return Fail("A merge ends beside itself");
      // The direction of a rocket depends on the swipe, which the shape doesn't know.
      if (match.SpawnedItem != power_up &&
          !(ItemUtils::IsRocket(match.SpawnedItem) && ItemUtils::IsRocket(power_up))) {
        return Fail("A merge brings another power-up");
      }
      _board.SetItem(match.PivotTile, match.SpawnedItem);
      _has_merged = true;
    }
    RemoveObstacles(tiles);
    return Outcome::Success();
  }

  Outcome Apply(const SwipeCommand& swipe) {
    TRY(Begin());
    const Cell start = _board.Grid().CellOf(swipe.StartTile);
    const Cell end = _board.Grid().CellOf(swipe.EndTile);
    if (std::abs(start.Column - end.Column) + std::abs(start.Row - end.Row) != 1) {
      return Fail("Swap of tiles that aren't neighbours");
    }
    if (!_board.CanMove(swipe.StartTile) || !_board.CanMove(swipe.EndTile)) {
      return Fail("Swap of what can't move");
    }
    _play.IsValid = swipe.IsValid;
    if (!swipe.IsValid) return Outcome::Success();

    _board.SwapItems(swipe.StartTile, swipe.EndTile);
    _lit = {swipe.EndTile, swipe.StartTile};
    _matches = _match_finder.FindMatches(_board);
    for (const MatchResult& match : _matches) {
      if (match.PivotTile >= 0) _reserved.Add(match.PivotTile);
    }
    return Outcome::Success();
  }

  Outcome Apply(const TriggerPowerUpCommand& trigger) {
    if (!_has_begun) {
      TRY(Begin());
    } else if (NextLit() != trigger.Tile) {
      return Fail("Not the next power-up to go off");
    }
    if (_board.Item(trigger.Tile) != trigger.PowerUp) return Fail("Another power-up lies there");
    TRY(CheckItems(trigger.Blasted));
    Clear(trigger.Tile);
    TRY(Hit(trigger.Blasted));
    Light(trigger.Blasted, _reserved);
    return Outcome::Success();
  }

  Outcome Apply(const TriggerComboCommand& combo) {
    const EComboType type =
        ComboUtils::GetComboType(_board.Item(combo.StartTile), _board.Item(combo.EndTile));
    const std::vector<int> swiped{combo.EndTile, combo.StartTile};
    if (type == EComboType::None || _lit != swiped) return Fail("No combo lies there");

    // On the last tiles, the log names the power-up that the combo brings there.
    std::size_t turned = 0;
    if (type == EComboType::PropellerAndPowerUp) turned = 1;
    if (type == EComboType::SuperStoneAndPowerUp) turned = combo.Blasted.size();
    if (turned > combo.Blasted.size()) return Fail("A propeller without a target");
    TRY(CheckItems(Blast(combo.Blasted).first(combo.Blasted.size() - turned)));

    Clear(combo.StartTile);
    Clear(combo.EndTile);
    _matches = {};
    _reserved = {};
    for (const PowerUpBlastData& hit : Blast(combo.Blasted).last(turned)) {
      if (hit.ItemType == _board.Item(hit.TileIndex)) continue;
      if (!ItemUtils::HasPowerUp(hit.ItemType)) return Fail("A combo brings a stone");
      _board.SetItem(hit.TileIndex, hit.ItemType);
      _reserved.Add(hit.TileIndex);
    }
    TRY(Hit(combo.Blasted));
    Light(combo.Blasted, {});
    // What a propeller carries goes off first, and under ice as well.
    if (type == EComboType::PropellerAndPowerUp) _lit.push_back(combo.Blasted.back().TileIndex);
    return Outcome::Success();
  }

  Outcome Apply(const UseBoosterCommand& use) {
    TRY(Begin());
    _play.UsedBooster = use.Booster;
    TRY(CheckItems(use.Blasted));
    if (BoosterUtils::IsAttackBooster(use.Booster)) {
      TRY(CheckObstacles(use.Blasted));
      for (const PowerUpBlastData& hit : use.Blasted) {
        _board.SetObstacle(hit.TileIndex, BoosterTrigger::GetObstacle(use.Booster));
      }
      return Outcome::Success();
    }
    if (BoosterTrigger::KnocksOutFirstTile(use.Booster)) {
      TRY(Hit(Blast(use.Blasted).subspan(1)));
      Clear(use.Blasted.front().TileIndex);
    } else {
      TRY(Hit(use.Blasted));
    }
    Light(use.Blasted, {});
    return Outcome::Success();
  }

  Outcome Apply(const ShuffleCommand& shuffle) {
    TRY(EndChain());
    const TileSet free_stones = _board.Stones() - _board.Blocked();
    for (const int tile : _board.Grid().AllTiles()) {
      const Tile& shuffled = shuffle.Tiles[tile];
      const bool is_right = free_stones.Contains(tile) ? ItemUtils::HasColor(shuffled.ItemType)
                                                       : shuffled.ItemType == _board.Item(tile);
      if (!is_right || shuffled.ObstacleType != _board.Obstacle(tile)) {
        return Fail("Shuffle of more than free stones");
      }
      _board.SetItem(tile, shuffled.ItemType);
    }
    return Outcome::Success();
  }

  Outcome Apply(const RemoveObstaclesCommand&) {
    TRY(Begin());
    _play.RemovesObstacles = true;
    for (const int tile : _board.WithObstacle()) _board.RemoveObstacle(tile);
    return Outcome::Success();
  }

  Outcome Apply(const HitMineObstacleCommand&) {
    if (_play.HitsMine) return Fail("A second mine");
    _play.HitsMine = true;
    return Outcome::Success();
  }

  /// A play has one action: a swipe, a tap, a booster or the removal of obstacles.
  Outcome Begin() {
    if (_has_begun) return Fail("Two actions in one play");
    _has_begun = true;
    _play.IsValid = true;
    return Outcome::Success();
  }

  /// The rival sees these items fly away, so they have to be the ones on the board.
  Outcome CheckItems(Blast blasted) const {
    for (const PowerUpBlastData& hit : blasted) {
      if (_board.Item(hit.TileIndex) != hit.ItemType) return Fail("Another item lies there");
    }
    return Outcome::Success();
  }

  Outcome CheckObstacles(Blast blasted) const {
    for (const PowerUpBlastData& hit : blasted) {
      if (_board.Obstacle(hit.TileIndex) != hit.ObstacleType) {
        return Fail("Another obstacle lies there");
      }
    }
    return Outcome::Success();
  }

  /// Removes stones and obstacles. What is under ice or ivy stays, and so do power-ups, which have
  /// commands of their own.
  Outcome Hit(Blast blasted) {
    TRY(CheckObstacles(blasted));
    const TileSet tiles = TilesOf(blasted);
    _score_calculator.Count(_board, tiles - _reserved);
    for (const int tile : (tiles & _board.Stones()) - _board.Blocked()) _board.RemoveItem(tile);
    RemoveObstacles(tiles);
    return Outcome::Success();
  }

  void Clear(int tile) {
    _board.RemoveItem(tile);
    RemoveObstacles(TileSet::Of(tile));
  }

  void RemoveObstacles(TileSet tiles) {
    _has_touched_mine |= tiles.Overlaps(_board.Mines());
    for (const int tile : tiles& _board.WithObstacle()) _board.RemoveObstacle(tile);
  }

  /// The power-ups among these tiles go off before all that were waiting.
  void Light(Blast blasted, TileSet spared) {
    for (const PowerUpBlastData& hit : blasted | std::views::reverse) {
      if (!hit.IsBlocked() && !spared.Contains(hit.TileIndex)) _lit.push_back(hit.TileIndex);
    }
  }

  /// Where the next power-up has to go off, or -1.
  int NextLit() {
    while (!_lit.empty() && !ItemUtils::HasPowerUp(_board.Item(_lit.back()))) _lit.pop_back();
    return _lit.empty() ? -1 : _lit.back();
  }

  Outcome EndChain() {
    if (NextLit() >= 0) return Fail("A power-up didn't go off");
    return Outcome::Success();
  }

  ReplayedPlay _play;
  BoardState& _board = _play.Board;
  MatchFinder& _match_finder;
  ScoreCalculator& _score_calculator;

  std::span<const MatchResult> _matches;  // found on the board, but not in the log yet
  // Swiped or blasted tiles. Their power-ups go off from the last one to the first.
  std::vector<int> _lit;
  TileSet _reserved;  // where new power-ups appear: blasts earn nothing there
  bool _has_begun = false;
  bool _has_merged = false;
  bool _has_touched_mine = false;
};

}  // namespace

Replay::Replay(int score_multiplier, MeterCounts meter_sizes)
    : _match_finder(MatchGrid), _score_calculator(score_multiplier, meter_sizes) {}

Result<ReplayedPlay, std::string> Replay::Run(const BoardState& board,
                                              std::span<const BoardCommand> commands) {
  _score_calculator.Reset();
  return Performance(board, _match_finder, _score_calculator).Run(commands);
}

}  // namespace Glintara::Core::Match3
