/*
 * Works out an action on `_tiles`, a copy of the board, and logs each step as it happens, so the
 * log's order is the order of play. Each public action resets the shared state, plays its swap,
 * combo, blast or booster, and ends in `UpdatePlayData`. Power-ups chain by recursion from
 * `SetOff` through `Explode` to `SetOffPowerUps` and back. Unless the action only places obstacles
 * or fails as a swipe, `Settle` then refills the board and applies new matches. The score, the
 * extra move and a mine hit gather in members until the record is filled.
 */
#include "game/match3/moves/board_commands_generator.h"

#include "framework/log/qtr_logger.h"
#include "game/match3/moves/booster_type.h"

namespace Glintara::Core::Match3 {

namespace {

// With few colors, new stones could match again and again: what still matches after the last refill
// is left for the next action.
constexpr int MaxRefills = 100;

/// The power-up of a merge appears on a tile of the swipe, and a rocket flies in its direction.
MatchResult AdjustToSwipe(MatchResult match, const SwipeData& swipe) {
  // The start tile wins over the end tile, and a match that has neither keeps its own pivot.
  // Swiping 9 to 10 into a column of four on 2, 10, 18 and 26 puts the rocket on 10, and it is a
  // horizontal one because the swipe was.
  if (!MatchPatternUtils::CanMerge(match.PatternType)) return match;
  if (match.ContainsTileIndex(swipe.StartTileIndex)) {
    match.PivotTile = swipe.StartTileIndex;
  } else if (match.ContainsTileIndex(swipe.EndTileIndex)) {
    match.PivotTile = swipe.EndTileIndex;
  }
  if (match.PatternType == EMatchPatternType::Horizontal4Match ||
      match.PatternType == EMatchPatternType::Vertical4Match) {
    match.SpawnedItem =
        swipe.SwipedHorizontal() ? EItemType::HorizontalRocket : EItemType::VerticalRocket;
  }
  return match;
}

}  // namespace

// The serializer keeps a reference to `_play.Moves`, so `_play` has to be declared before it, and
// `_tiles` before the finders and the filler that are built from it.
BoardCommandsGenerator::BoardCommandsGenerator(const Board& board, const MoveSettings& settings,
                                               Engine::Clock& clock, Engine::Random& random)
    : _board(board),
      _clock(clock),
      _tiles(board),
      _serializer(_play.Moves),
      _score_calculator(settings.ScoreMultiplier, settings.MeterSizes),
      _match_finder(_tiles.Grid()),
      _move_finder(_tiles.Grid()),
      _board_filler(_tiles, board, _serializer),
      _board_shuffler(settings.ColorWeights),
      _blast_finder(random),
      _combo_trigger(random),
      _booster_trigger(random) {}

PlayData& BoardCommandsGenerator::GetPlayData(const SwipeData& swipe) {
  Reset();
  const int start = swipe.StartTileIndex;
  const int end = swipe.EndTileIndex;
  if (start >= 0 && end >= 0 && _tiles.CanMove(start) && _tiles.CanMove(end)) {
    const EComboType combo = ComboUtils::GetComboType(_tiles.Item(start), _tiles.Item(end));
    if (combo == EComboType::None) {
      PlaySwap(swipe);
    } else {
      PlayCombo(swipe, combo);
    }
  }
  return UpdatePlayData(EBoosterType::None);
}

PlayData& BoardCommandsGenerator::GetPlayData(int tile) {
  Reset();
  if (tile >= 0 && _tiles.CanMove(tile) && ItemUtils::HasPowerUp(_tiles.Item(tile))) {
    SetOff(_tiles.Item(tile), tile);
    Settle();
  }
  return UpdatePlayData(EBoosterType::None);
}

PlayData& BoardCommandsGenerator::GetPlayData(const PossibleValidMove& move) {
  const bool is_tap = move.EndTile() == move.TargetTile;
  return is_tap ? GetPlayData(move.TargetTile)
                : GetPlayData(SwipeData{move.TargetTile, move.EndTile()});
}

// A negative tile, or a booster of neither kind, leaves the log empty and the play invalid.
PlayData& BoardCommandsGenerator::GetPlayData(EBoosterType booster, int tile) {
  Reset();
  if (tile >= 0 && BoosterUtils::IsScoreBooster(booster)) PlayScoreBooster(booster, tile);
  if (tile >= 0 && BoosterUtils::IsAttackBooster(booster)) PlayAttackBooster(booster, tile);
  return UpdatePlayData(booster);
}

// Mines vanish here without counting as hit, since `CheckForMine` isn't called for them. One
// record stands for all the obstacles.
PlayData& BoardCommandsGenerator::GetPlayDataToRemoveObstacles() {
  Reset();
  _serializer.SerializeRemoveObstaclesCommand();
  for (const int tile : _tiles.WithObstacle()) _tiles.RemoveObstacle(tile);
  Settle();
  return UpdatePlayData(EBoosterType::None);
}

// Encodes `_board` and not `_tiles`, so the last action shows only once its log has been played on
// the board.
const std::vector<int>& BoardCommandsGenerator::GetBoardLastState() {
  _play.BoardLastState.clear();
  BoardState(_board).AppendSerialized(_play.BoardLastState);
  return _play.BoardLastState;
}

void BoardCommandsGenerator::Reset() {
  _tiles = BoardState(_board);
  // Cleared in place, because the serializer goes on writing to this same vector.
  _play.Moves.clear();
  _score_calculator.Reset();
  _blast_finder.Reset();
  _reserved = {};
  _used = {};
  _has_extra_move = false;
  _hits_mine = false;
}

// A hit mine takes the score, the meter fills and the extra move. A booster keeps its score but
// earns no fills and no extra move.
PlayData& BoardCommandsGenerator::UpdatePlayData(EBoosterType booster) {
  const bool has_booster = booster != EBoosterType::None;
  _play.BoosterFillCounts =
      has_booster || _hits_mine ? MeterCounts{} : _score_calculator.MeterFills();
  _play.HasExtraMove = _has_extra_move && !has_booster && !_hits_mine;
  _play.Score = _hits_mine ? 0 : _score_calculator.TotalScore();
  _play.UsedBoosterType = booster;
  // Only the first command decides: a refused swipe may still be followed by a shuffle.
  _play.IsValid = _play.HasAnyMoves() &&
                  _play.Moves.front() != static_cast<int>(EBoardCommandType::InvalidSwipe);
  _play.HasTap = false;
  _play.TotalTime = FactsOf(booster).Duration;
  _play.BoardLastState.clear();
  _tiles.AppendSerialized(_play.BoardLastState);
  return _play;
}

void BoardCommandsGenerator::PlaySwap(const SwipeData& swipe) {
  const int start = swipe.StartTileIndex;
  const int end = swipe.EndTileIndex;
  _tiles.SwapItems(start, end);
  const std::vector<MatchResult>& matches = _match_finder.FindMatches(_tiles);
  const TileSet power_up = _tiles.PowerUps() & (TileSet::Of(start) | TileSet::Of(end));

  const bool is_valid = !matches.empty() || !power_up.IsEmpty();
  _serializer.SerializeSwipeCommand(start, end, is_valid);
  if (!is_valid) {
    _tiles.SwapItems(start, end);
    CheckValidMoves();
    return;
  }

  // Has to come before the power-up goes off, since `Explode` reads `_reserved` for the score and
  // for what it spares.
  for (const MatchResult& match : matches) {
    if (match.PivotTile >= 0) _reserved.Add(match.PivotTile);
  }
  // The items have already changed places. If a rocket is swiped from 9 to 10, it now lies on 10,
  // and the other tile is 9, where the stone went.
  if (!power_up.IsEmpty()) SetOffSwiped(power_up.Lowest(), power_up.Contains(start) ? end : start);
  for (const MatchResult& match : matches) ApplyMatch(AdjustToSwipe(match, swipe));
  Settle();
}

void BoardCommandsGenerator::PlayCombo(const SwipeData& swipe, EComboType combo) {
  const int start = swipe.StartTileIndex;
  const int end = swipe.EndTileIndex;
  _serializer.SerializeSwipeCommand(start, end, true);
  _tiles.SwapItems(start, end);

  BlastList blasted = _combo_trigger.GetBlastedTiles(swipe, combo, _tiles);
  CheckForMine(blasted.Tiles() | TileSet::Of(start) | TileSet::Of(end));
  // The combo's new power-ups take the place of stones, which then earn nothing.
  for (const PowerUpBlastData& tile : blasted) {
    if (tile.ItemType == _tiles.Item(tile.TileIndex)) continue;
    _tiles.SetItem(tile.TileIndex, tile.ItemType);
    _reserved.Add(tile.TileIndex);
  }

  // Counted while the stones are still on the board, and after the new power-ups are placed and
  // reserved.
  _score_calculator.Count(_tiles, blasted.Tiles() - _reserved);
  // The swiped pair is used up by the combo itself. Left on the board, the two could go off once
  // more in `SetOffPowerUps`.
  for (const int tile : {start, end}) {
    _tiles.RemoveItem(tile);
    _tiles.RemoveObstacle(tile);
  }
  Clear(blasted);
  _serializer.SerializeTriggerComboCommand(start, end, blasted);

  // The power-up that a propeller carries goes off first, even under ice.
  if (combo == EComboType::PropellerAndPowerUp) {
    // `Explode` takes the item off its tile, so the pass below doesn't set it off twice.
    SetOff(blasted.Last().ItemType, blasted.Last().TileIndex);
  }
  // Spares nothing, so the combo's new power-ups go off here, each in its turn. Blasts that they
  // cause do spare them, through `_reserved`.
  SetOffPowerUps(blasted, {});
  Settle();
}

void BoardCommandsGenerator::PlayScoreBooster(EBoosterType booster, int tile) {
  BlastList blasted = _booster_trigger.GetBlastedTiles(booster, tile, _tiles);
  _used = blasted.Tiles();
  CheckForMine(blasted.Tiles());

  const bool knocks_out_first = BoosterTrigger::KnocksOutFirstTile(booster);
  _score_calculator.Count(_tiles, blasted.Tiles(knocks_out_first ? 1 : 0));
  Clear(blasted);
  // Takes the item away whatever it is, even a power-up or a stone under ice, which `Clear` leaves
  // alone. So it can't go off below, and it was left out of the score above. The list must have at
  // least one tile.
  if (knocks_out_first) {
    _tiles.RemoveItem(blasted.begin()->TileIndex);
    blasted.begin()->ObstacleType = EObstacleType::None;
  }

  _serializer.SerializeUseBoosterCommand(booster, tile, blasted);
  SetOffPowerUps(blasted, {});
  Settle();
}

// No stone leaves the board, so there is nothing to refill. The new obstacles may block the last
// valid move, though.
void BoardCommandsGenerator::PlayAttackBooster(EBoosterType booster, int tile) {
  const BlastList hit = _booster_trigger.GetBlastedTiles(booster, tile, _tiles);
  for (const int hit_tile : hit.Tiles()) {
    _tiles.SetObstacle(hit_tile, FactsOf(booster).Obstacle);
  }
  _serializer.SerializeUseBoosterCommand(booster, tile, hit);
  CheckValidMoves();
}

void BoardCommandsGenerator::SetOff(EItemType power_up, int tile) {
  Explode(power_up, tile, _blast_finder.GetBlastedTiles(power_up, tile, _tiles, _used));
}

// A swiped super stone aims at the item it changed places with. Set off in any other way, it goes
// through `_blast_finder` like the rest.
void BoardCommandsGenerator::SetOffSwiped(int tile, int other_tile) {
  const EItemType power_up = _tiles.Item(tile);
  if (power_up == EItemType::SuperStone) {
    Explode(power_up, tile,
            BlastFinder::GetBlastedTilesForSuperStone(_tiles.Item(other_tile), _tiles));
  } else {
    SetOff(power_up, tile);
  }
}

// The item goes before the chain continues, and nothing is refilled during a chain. So a power-up
// can't set itself off again through another one, and the recursion ends. Score and mines come
// first, as both depend on what is still on the tiles.
void BoardCommandsGenerator::Explode(EItemType power_up, int tile, BlastList blasted) {
  CheckForMine(blasted.Tiles() | TileSet::Of(tile));
  _score_calculator.Count(_tiles, blasted.Tiles() - _reserved);
  _tiles.RemoveItem(tile);
  _tiles.RemoveObstacle(tile);
  Clear(blasted);
  _serializer.SerializeTriggerPowerUpCommand(tile, power_up, blasted);
  SetOffPowerUps(blasted, _reserved);
}

// Each power-up plays out completely, with all that it sets off, before the next one does.
void BoardCommandsGenerator::SetOffPowerUps(const BlastList& blasted, TileSet spared) {
  for (const PowerUpBlastData& hit : blasted) {
    // Asks the board and not the list, because an earlier power-up of this loop may have set this
    // one off already.
    const EItemType item = _tiles.Item(hit.TileIndex);
    if (ItemUtils::HasPowerUp(item) && !hit.IsBlocked() && !spared.Contains(hit.TileIndex)) {
      SetOff(item, hit.TileIndex);
    }
  }
}

// Removes stones. Those under ice or ivy stay, and so do power-ups, which are set off later.
void BoardCommandsGenerator::Clear(BlastList& blasted) {
  // Must run before obstacles are removed: the list then still shows which tiles were blocked, and
  // `SetOffPowerUps` passes over them. With a stone on 8, a bomb on 9 and a stone under ice on 10,
  // tile 8 empties, the bomb stays for later, and 10 loses only its ice.
  blasted.RefreshObstacles();
  const TileSet tiles = blasted.Tiles();
  for (const int tile : (tiles & _tiles.Stones()) - _tiles.Blocked()) _tiles.RemoveItem(tile);
  for (const int tile : _tiles.WithObstacle() & tiles) _tiles.RemoveObstacle(tile);
}

void BoardCommandsGenerator::ApplyMatch(const MatchResult& match) {
  const TileSet tiles = match.CoveredTiles();
  _score_calculator.Count(_tiles, tiles);
  CheckForMine(tiles);
  for (const int tile : tiles - _tiles.Blocked()) _tiles.RemoveItem(tile);
  if (match.PivotTile >= 0) _tiles.SetItem(match.PivotTile, match.SpawnedItem);
  _serializer.SerializeAutoMatch(match);
  // Comes last: without their ice, blocked stones would have been removed with the others above.
  for (const int tile : _tiles.WithObstacle() & tiles) _tiles.RemoveObstacle(tile);
  _has_extra_move |= MatchPatternUtils::CanMerge(match.PatternType);
}

// Writes one record at most for an action. It has to be called before the obstacles of `touched`
// are removed, or the mine is no longer found.
void BoardCommandsGenerator::CheckForMine(TileSet touched) {
  if (_hits_mine || !touched.Overlaps(_tiles.Mines())) return;
  _hits_mine = true;
  _serializer.SerializeHitMineObstacleCommand();
}

void BoardCommandsGenerator::Settle() {
  Refill();
  CheckValidMoves();
}

void BoardCommandsGenerator::Refill() {
  const auto seed = static_cast<std::uint32_t>(Engine::UnixMilliseconds(_clock.UtcNow()));
  // Each round has its own seed, so the same stones don't fall again. The 100th fill returns
  // before matches are looked for, which makes at most 99 rounds of matches and never leaves
  // holes.
  for (std::uint32_t refill = 0; refill < MaxRefills; ++refill) {
    _board_filler.Run(seed + refill);
    if (refill + 1 == MaxRefills) return;  // the board is full

    const std::vector<MatchResult>& matches = _match_finder.FindMatches(_tiles);
    if (matches.empty()) return;
    for (const MatchResult& match : matches) ApplyMatch(match);
  }
}

// A shuffle is logged as the whole new board, so whoever replays it needs no seed. If no shuffle
// helps, nothing is logged.
void BoardCommandsGenerator::CheckValidMoves() {
  if (_move_finder.HasValidMove(_tiles)) return;
  const auto seed = static_cast<std::uint32_t>(Engine::UnixMilliseconds(_clock.UtcNow()) / 1000);
  if (_board_shuffler.Run(_tiles, _move_finder, seed)) {
    _serializer.SerializeShuffle(_tiles);
  } else {
    Qtr::Systems::Logging::QtrLogger::Info("Game is locked, no valid moves");
  }
}

}  // namespace Glintara::Core::Match3
