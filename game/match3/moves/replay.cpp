/*
 * Replays the commands of a play on a copy of the board and checks that each one fits. The first
 * that doesn't ends the run with a message; otherwise the result has the final board and what the
 * play earned. The handlers, one for each kind of command, share a phase, the matches still due
 * and a stack of power-ups waiting to go off. One action opens a play; waiting power-ups go off
 * before matches, and both have to be done before anything falls or is shuffled.
 */
#include "game/match3/moves/replay.h"

#include <algorithm>
#include <cstdlib>
#include <ranges>
#include <utility>
#include <variant>

#include "engine/runtime/random.h"
#include "game/match3/moves/blast_checks.h"
#include "game/match3/moves/blast_finder.h"
#include "game/match3/moves/booster_trigger.h"
#include "game/match3/moves/booster_type.h"
#include "game/match3/moves/combo_trigger.h"
#include "game/match3/moves/swipe_data.h"

namespace Glintara::Core::Match3 {

using Qorvel::Core::Util::Fail;
using Qorvel::Core::Util::Result;

namespace {

using Outcome = Result<std::string>;

TileSet TilesOf(Blast blasted) {
  TileSet tiles;
  for (const PowerUpBlastData& hit : blasted) tiles.Add(hit.TileIndex);
  return tiles;
}

/// Replays a single play.
class ReplayRun {
 public:
  ReplayRun(const BoardState& board, MatchFinder& match_finder, const MoveFinder& move_finder,
            ScoreCalculator& score_calculator)
      : _play{.Board = board},
        _match_finder(match_finder),
        _move_finder(move_finder),
        _score_calculator(score_calculator) {}

  Result<ReplayedPlay, std::string> Run(std::span<const BoardCommand> commands, bool is_rest) {
    // The rest of a play starts after the player's action, so another action is refused from the
    // start.
    if (is_rest) _phase = Phase::Effects;
    for (const BoardCommand& command : commands) {
      TRY(std::visit([this](const auto& one) { return Apply(one); }, command));
      // The command of a mine comes before the command that touches the mine, so the two flags
      // differ right after it. After any other command they have to be equal.
      const bool announces_mine = std::holds_alternative<HitMineObstacleCommand>(command);
      if (!announces_mine && _play.HitsMine != _has_touched_mine) {
        return Fail("A mine and its command don't agree");
      }
    }
    TRY(EndBlasts());
    if (_play.HitsMine || _play.RemovesObstacles) {
      // The list keeps its length, one set for each stage between falls, but the sets are emptied.
      std::ranges::fill(_play.Earning, TileSet());
    } else {
      _play.Score = _score_calculator.TotalScore();
      // A booster scores, but it fills no meter and brings no extra move, even if a merge follows.
      if (_play.UsedBooster == EBoosterType::None) {
        _play.BoosterFillCounts = _score_calculator.MeterFills();
        _play.HasExtraMove = _has_merged;
      }
    }
    return _play;
  }

 private:
  /// What may come next in a play.
  enum class Phase {
    Action,   // a move or booster of the player
    Effects,  // blasts, matches and falls; then perhaps a shuffle
    Shuffle,  // at most a shuffle
    Nothing,
  };

  Outcome Apply(const SpawnCommand& spawn) {
    TRY(Fall());
    if (!ItemUtils::HasColor(spawn.Item)) return Fail("Only stones spawn");
    if (!_board.Spawners().Contains(spawn.Tile)) return Fail("Nothing spawns there");
    if (!_board.Empty().Contains(spawn.Tile)) return Fail("Spawn onto an item");
    _board.SetItem(spawn.Tile, spawn.Item);
    return Outcome::Success();
  }

  Outcome Apply(const ShiftCommand& shift) {
    TRY(Fall());
    const Cell from = _board.Grid().CellOf(shift.FromTile);
    const Cell to = _board.Grid().CellOf(shift.ToTile);
    // Exactly one row down and at most one column to the side. On a grid eight wide, 60 may fall
    // to 52 or 51, but not to 50 or 44.
    if (from.Row - to.Row != 1 || std::abs(from.Column - to.Column) > 1) {
      return Fail("Nothing falls that way");
    }
    if (!_board.CanMove(shift.FromTile)) return Fail("Nothing there can fall");
    if (!(_board.Empty() - _board.Blocked()).Contains(shift.ToTile)) return Fail("No room to fall");
    _board.SwapItems(shift.FromTile, shift.ToTile);
    return Outcome::Success();
  }

  Outcome Apply(const MatchResult& match) {
    if (_phase != Phase::Effects) return Fail("A match out of nowhere");
    TRY(EndChain());
    // The matches of a swap were found before its power-up went off, and still hold when that
    // blasted some of their stones.
    if (_matches.empty()) _matches = _match_finder.FindMatches(_board);
    const TileSet tiles = match.CoveredTiles();
    // The log has to name the matches in the order in which the finder lists them, so only the
    // front one is compared.
    if (_matches.empty() || _matches.front().CoveredTiles() != tiles ||
        _matches.front().PatternType != match.PatternType) {
      return Fail("No such match");
    }
    const EItemType power_up = _matches.front().SpawnedItem;
    _matches = _matches.subspan(1);

    // Counted while the stones still lie there. The obstacles go last: the other way round, a
    // stone freed by this match would be removed along with its obstacle.
    Count(tiles);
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
    if (!swipe.IsValid) {
      // A refused swap moves nothing on the board, so nothing but a shuffle may follow.
      _phase = Phase::Shuffle;
      return Outcome::Success();
    }

    _board.SwapItems(swipe.StartTile, swipe.EndTile);
    _swipe = {swipe.StartTile, swipe.EndTile};
    // The last one goes off first, so the start tile has its turn before the end tile.
    _lit = {swipe.EndTile, swipe.StartTile};
    _matches = _match_finder.FindMatches(_board);
    if (_matches.empty() && NextLit() < 0) return Fail("Swap that does nothing");
    for (const MatchResult& match : _matches) {
      // A blast that crosses this tile before the merge neither counts it nor sets it off; the
      // match counts it later.
      if (match.PivotTile >= 0) _reserved.Add(match.PivotTile);
    }
    return Outcome::Success();
  }

  Outcome Apply(const TriggerPowerUpCommand& trigger) {
    // As the first command, this is a tap. Later on, it has to be the power-up whose turn it is.
    if (_phase == Phase::Action) {
      TRY(Begin());
      if (!_board.CanMove(trigger.Tile)) return Fail("Tap on what is blocked");
    } else if (NextLit() != trigger.Tile) {
      return Fail("Not the next power-up to go off");
    }
    if (_board.Item(trigger.Tile) != trigger.PowerUp) return Fail("Another power-up lies there");
    if (GetSwipedCombo() != EComboType::None) return Fail("Swiped power-ups go off together");
    TRY(CheckItems(_board, trigger.Blasted));
    // Has to happen before the board changes and while `_swipe` is still set, as a swiped super
    // stone goes by the item on the other tile. A propeller picks its target at random, so its
    // last tile can't be foretold.
    TRY(CheckTiles(trigger.Blasted, GetBlastedTiles(trigger),
                   trigger.PowerUp == EItemType::Propeller ? 1 : 0));
    _swipe = {};
    // Nothing takes the tile off `_lit` here: once its power-up is gone, `NextLit` drops it.
    Clear(trigger.Tile);
    TRY(Hit(trigger.Blasted));
    Light(trigger.Blasted, _reserved);
    return Outcome::Success();
  }

  Outcome Apply(const TriggerComboCommand& combo) {
    const EComboType type = GetSwipedCombo();
    if (type == EComboType::None || _swipe.StartTileIndex != combo.StartTile ||
        _swipe.EndTileIndex != combo.EndTile) {
      return Fail("No combo lies there");
    }
    // Random picks may come out differently here than in the log, so `GetChosenCount` tells how
    // many of the last tiles are such picks.
    const BlastList expected = ComboTrigger(_random).GetBlastedTiles(_swipe, type, _board);
    TRY(CheckTiles(combo.Blasted, expected, GetChosenCount(type)));
    _swipe = {};

    // On the last tiles, the log names the power-up that the combo brings there.
    std::size_t turned = 0;
    if (type == EComboType::PropellerAndPowerUp) turned = 1;
    if (type == EComboType::SuperStoneAndPowerUp) turned = combo.Blasted.size();
    TRY(CheckItems(_board, Blast(combo.Blasted).first(combo.Blasted.size() - turned)));
    TRY(CheckPowerUps(Blast(combo.Blasted).last(turned), expected));

    Clear(combo.StartTile);
    Clear(combo.EndTile);
    _matches = {};
    _reserved = {};
    // The power-ups are put down before `Hit`, which takes only stones and so leaves them there. A
    // blocked stone is in the list unchanged and is skipped here. With 8 red stones, one of them
    // under ivy, 7 turn into rockets, and the eighth stays red and only loses its ivy.
    for (const PowerUpBlastData& hit : Blast(combo.Blasted).last(turned)) {
      if (hit.ItemType == _board.Item(hit.TileIndex)) continue;
      _board.SetItem(hit.TileIndex, hit.ItemType);
      _reserved.Add(hit.TileIndex);
    }
    TRY(Hit(combo.Blasted));
    Light(combo.Blasted, {});
    // The power-up that a propeller carries goes off first, even under ice.
    if (type == EComboType::PropellerAndPowerUp) _lit.push_back(combo.Blasted.back().TileIndex);
    return Outcome::Success();
  }

  Outcome Apply(const UseBoosterCommand& use) {
    TRY(Begin());
    _play.UsedBooster = use.Booster;
    TRY(CheckItems(_board, use.Blasted));
    TRY(CheckTiles(use.Blasted,
                   BoosterTrigger(_random).GetBlastedTiles(use.Booster, use.Tile, _board),
                   BoosterTrigger::IsRandom(use.Booster) ? use.Blasted.size() : 0));
    // An attack booster only lays obstacles. No stone goes and nothing may fall, so at most a
    // shuffle follows.
    if (BoosterUtils::IsAttackBooster(use.Booster)) {
      _phase = Phase::Shuffle;
      TRY(CheckObstacles(_board, use.Blasted));
      for (const PowerUpBlastData& hit : use.Blasted) {
        _board.SetObstacle(hit.TileIndex, FactsOf(use.Booster).Obstacle);
      }
      return Outcome::Success();
    }
    _used = TilesOf(use.Blasted);
    // The first tile is cleared whatever lies there, even a power-up or a blocked stone, and isn't
    // counted. A power-up there is gone by the time `NextLit` looks, so it doesn't go off.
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
    if (_phase == Phase::Action) return Fail("A shuffle out of nowhere");
    TRY(EndBlasts());
    if (_move_finder.HasValidMove(_board)) return Fail("Shuffle of a board that has moves");
    _phase = Phase::Nothing;
    // Taken before the loop changes any item. A free stone may get any color; other items and the
    // obstacles have to be as they were.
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
    // Goes straight to the board: `RemoveObstacles` would note mines as touched, and the play
    // would then need the command of a mine.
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
    if (_phase != Phase::Action) return Fail("Two actions in one play");
    _phase = Phase::Effects;
    _play.IsValid = true;
    return Outcome::Success();
  }

  // Has to run before the stones go, since the calculator is given the board. It also ends a run
  // of falls, so that the next fall opens a new set in `Earning`.
  void Count(TileSet tiles) {
    _is_falling = false;
    _play.Earning.back() |= _score_calculator.Count(_board, tiles);
  }

  /// Removes stones and obstacles. What is under ice or ivy stays, and so do power-ups, which have
  /// commands of their own.
  Outcome Hit(Blast blasted) {
    TRY(CheckObstacles(_board, blasted));
    const TileSet tiles = TilesOf(blasted);
    Count(tiles - _reserved);
    for (const int tile : (tiles & _board.Stones()) - _board.Blocked()) _board.RemoveItem(tile);
    RemoveObstacles(tiles);
    return Outcome::Success();
  }

  void Clear(int tile) {
    _board.RemoveItem(tile);
    RemoveObstacles(TileSet::Of(tile));
  }

  void RemoveObstacles(TileSet tiles) {
    // Mines are looked up before they are removed. The flag isn't taken back, so one command
    // covers all the mines of a play.
    _has_touched_mine |= tiles.Overlaps(_board.Mines());
    for (const int tile : tiles& _board.WithObstacle()) _board.RemoveObstacle(tile);
  }

  /// The power-ups among these tiles go off before all that were waiting.
  void Light(Blast blasted, TileSet spared) {
    // Pushed in reverse, as the back goes off first: of the hits 5 and 9, 9 is pushed first and 5
    // goes off first.
    for (const PowerUpBlastData& hit : blasted | std::views::reverse) {
      // Asks the hit and not the board, where `Hit` has already removed the obstacle.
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

  Outcome EndBlasts() {
    TRY(EndChain());
    if (!_matches.empty()) return Fail("A match was left out");
    return Outcome::Success();
  }

  Outcome Fall() {
    if (_phase != Phase::Effects) return Fail("A fall out of nowhere");
    // Only the first fall after a count opens a new set; the shifts and spawns that follow share
    // it.
    if (!std::exchange(_is_falling, true)) _play.Earning.emplace_back();
    return EndBlasts();
  }

  /// The combo of two swiped power-ups that haven't gone off yet.
  EComboType GetSwipedCombo() const {
    if (_swipe.StartTileIndex < 0) return EComboType::None;
    return ComboUtils::GetComboType(_board.Item(_swipe.StartTileIndex),
                                    _board.Item(_swipe.EndTileIndex));
  }

  BlastList GetBlastedTiles(const TriggerPowerUpCommand& trigger) {
    if (trigger.PowerUp == EItemType::SuperStone && _swipe.StartTileIndex >= 0) {
      // The sum less one tile gives the other: after a swap of 3 and 4 with the super stone on 4,
      // 3 + 4 - 4 = 3.
      const int other = _swipe.StartTileIndex + _swipe.EndTileIndex - trigger.Tile;
      return BlastFinder::GetBlastedTilesForSuperStone(_board.Item(other), _board);
    }
    return _blast_finder.GetBlastedTiles(trigger.PowerUp, trigger.Tile, _board, _used);
  }

  /// How many tiles of a combo are chosen at random. They are the last ones.
  static std::size_t GetChosenCount(EComboType combo) {
    // `ComboTrigger` adds these picks after the block around the center: one for a propeller with
    // a partner, three for two propellers.
    if (combo == EComboType::PropellerAndPowerUp) return 1;
    return combo == EComboType::DoublePropeller ? 3 : 0;
  }

  ReplayedPlay _play;
  // Refers to the board inside `_play`, so that changes land in the result. A copy of this object
  // would still refer to the board of the old one.
  BoardState& _board = _play.Board;
  MatchFinder& _match_finder;
  const MoveFinder& _move_finder;
  ScoreCalculator& _score_calculator;
  Engine::Random _random{0};
  BlastFinder _blast_finder{_random};

  Phase _phase = Phase::Action;
  SwipeData _swipe;                       // until its power-ups have gone off
  std::span<const MatchResult> _matches;  // found on the board, but not in the log yet
  // Swiped or blasted tiles. Their power-ups go off from the last one to the first.
  std::vector<int> _lit;
  TileSet _reserved;  // where new power-ups appear: blasts don't set them off
  TileSet _used;      // hit by the booster: the power-ups that it sets off don't aim there
  bool _is_falling = false;
  bool _has_merged = false;
  bool _has_touched_mine = false;
};

}  // namespace

Replay::Replay(int score_multiplier, MeterCounts meter_sizes)
    : _match_finder(MatchGrid),
      _move_finder(MatchGrid),
      _score_calculator(score_multiplier, meter_sizes) {}

Result<ReplayedPlay, std::string> Replay::Run(const BoardState& board,
                                              std::span<const BoardCommand> commands,
                                              bool is_rest) {
  // The calculator outlives a single run and adds up while one goes on, so it has to forget the
  // last play first.
  _score_calculator.Reset();
  return ReplayRun(board, _match_finder, _move_finder, _score_calculator).Run(commands, is_rest);
}

}  // namespace Glintara::Core::Match3
