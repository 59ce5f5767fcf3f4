#pragma once

#include "engine/runtime/clock.h"
#include "engine/runtime/random.h"
#include "game/match3/moves/blast_finder.h"
#include "game/match3/moves/board_command_serializer.h"
#include "game/match3/moves/board_filler.h"
#include "game/match3/moves/booster_trigger.h"
#include "game/match3/moves/combo_trigger.h"
#include "game/match3/moves/play_data.h"
#include "game/match3/moves/score_calculator.h"
#include "game/match3/moves/swipe_data.h"
#include "game/match3/tiles/board.h"
#include "game/match3/tiles/board_shuffler.h"
#include "game/match3/tiles/board_state.h"
#include "game/match3/tiles/match_finder.h"
#include "game/match3/tiles/move_finder.h"

namespace Glintara::Core::Match3 {

/// The settings of a match that moves depend on.
struct MoveSettings {
  SpawnerPreset ColorWeights;  // of the stones that a shuffle brings
  int ScoreMultiplier = 10;    // points for a stone
  MeterCounts MeterSizes;
};

/// Plays out what the player does: the swaps, blasts, matches, refills and cascades that follow
/// from one action, down to a board that has a valid move. The board itself stays as it is until
/// the log is played back on it.
///
/// Every action returns the same record, filled anew: whoever keeps it longer copies it. An action
/// that does nothing leaves its log empty.
class BoardCommandsGenerator {
 public:
  BoardCommandsGenerator(const Board& board, const MoveSettings& settings, Engine::Clock& clock,
                         Engine::Random& random);
  BoardCommandsGenerator(const BoardCommandsGenerator&) = delete;

  PlayData& GetPlayData(const SwipeData& swipe);
  /// A tap on a power-up; on anything else it does nothing.
  PlayData& GetPlayData(int tile);
  PlayData& GetPlayData(const PossibleValidMove& move);
  /// `tile` is 0 for a booster that isn't aimed.
  PlayData& GetPlayData(EBoosterType booster, int tile);
  PlayData& GetPlayDataToRemoveObstacles();

  /// The board as it stands, encoded. Replaces the board of the last record.
  const std::vector<int>& GetBoardLastState();

 private:
  void Reset();
  PlayData& UpdatePlayData(EBoosterType booster);

  void PlaySwap(const SwipeData& swipe);
  void PlayCombo(const SwipeData& swipe, EComboType combo);
  void PlayScoreBooster(EBoosterType booster, int tile);
  void PlayAttackBooster(EBoosterType booster, int tile);

  void SetOff(EItemType power_up, int tile);
  void SetOffSwiped(int tile, int other_tile);
  void Explode(EItemType power_up, int tile, BlastList blasted);
  void SetOffPowerUps(const BlastList& blasted, TileSet spared);
  void Clear(BlastList& blasted);
  void ApplyMatch(const MatchResult& match);
  void CheckForMine(TileSet touched);

  void Settle();
  void Refill();
  void CheckValidMoves();

  const Board& _board;
  Engine::Clock& _clock;

  PlayData _play;
  BoardState _tiles;  // the board as the action changes it
  BoardCommandSerializer _serializer;
  ScoreCalculator _score_calculator;
  MatchFinder _match_finder;
  MoveFinder _move_finder;
  BoardFiller _board_filler;
  BoardShuffler _board_shuffler;
  BlastFinder _blast_finder;
  ComboTrigger _combo_trigger;
  BoosterTrigger _booster_trigger;

  // Where new power-ups appear. Other blasts earn nothing there, and don't set them off.
  TileSet _reserved;
  // The tiles that the booster has hit. Power-ups that it sets off don't aim there.
  TileSet _used;
  bool _has_extra_move = false;
  bool _hits_mine = false;
};

}  // namespace Glintara::Core::Match3
