#pragma once

#include <array>
#include <optional>
#include <vector>

#include "backend/duels/refusal.h"
#include "engine/runtime/clock.h"
#include "engine/runtime/random.h"
#include "game/match3/moves/chosen_boosters.h"
#include "game/match3/moves/replay.h"
#include "game/match3/tiles/board.h"
#include "game/protocol/messages/requests.h"

namespace Glintara::Servers {

/// The match itself: whose turn it is, what lies on the board, and who has how much. The client of
/// the player on turn plays, and this checks it, by replaying each command log on a board of its
/// own. What is refused changes nothing.
class Duel {
 public:
  static constexpr int TurnCount = 10;
  static constexpr int MovesPerTurn = 2;
  static constexpr int ScoreMultiplier = 10;
  static constexpr Core::Match3::SpawnerPreset ColorWeights = Core::Match3::AllColorsAlike;

  struct Side {
    Data::ChosenBoosters Boosters;
    Core::Match3::MeterCounts Costs;  // stones that fill the meters
    Core::Match3::MeterCounts Fills;
    int Score = 0;
    int LastScoredTurn = -1;
  };

  Duel(Core::Match3::Board board, const std::array<Data::ChosenBoosters, 2>& boosters);

  const Core::Match3::Board& Board() const { return _board; }
  const Side& SideOf(int position) const { return _sides[position]; }
  /// Counts the turns of both players, from 0. The player at position 0 has the even ones.
  int Turn() const { return _turn; }
  int TurnPosition() const { return _turn % 2; }
  int RemainingMoves() const { return _remaining_moves; }
  bool IsTurnStarted() const { return _phase != Phase::Waiting; }
  bool IsAttackTurn() const { return _phase == Phase::Attack; }

  // What the player on turn asks for.

  Outcome StartTurn();
  /// Returns for how long the rival has to watch this, at least.
  Qorvel::Core::Util::Result<Engine::Seconds, int> Play(
      const Network::Socket::Request::MoveRequest& move);
  Qorvel::Core::Util::Result<Engine::Seconds, int> Play(
      const Network::Socket::Request::UseScoreBoosterRequest& use);
  Outcome StartAttackTurn(const Network::Socket::Request::AttackTurnStartRequest& start);
  /// Returns whether the rival's shield has turned the attack away.
  Qorvel::Core::Util::Result<bool, int> Play(
      const Network::Socket::Request::UseAttackBoosterRequest& use);
  Outcome EndTurn(const Network::Socket::Request::TurnEndRequest& end);

  /// Ends the turn for a silent client, and returns the request that the client would have sent.
  Network::Socket::Request::TurnEndRequest EndSilentTurn(Engine::Clock& clock,
                                                         Engine::Random& random);

  /// None until the match is decided.
  std::optional<int> Winner() const;
  /// Both have the same score after the last turn, and play another round.
  bool IsTieBreak() const { return IsAfterRound() && !Winner(); }

 private:
  enum class Phase { Waiting, Started, Attack };
  using Log = std::optional<std::vector<int>>;

  Side& Mover() { return _sides[TurnPosition()]; }
  bool IsAfterRound() const { return _turn >= TurnCount && _turn % 2 == 0; }

  Outcome CheckCanMove() const;
  Qorvel::Core::Util::Result<Core::Match3::ReplayedPlay, int> Replay(const Log& log,
                                                                     const Log& final_board);
  Outcome RemoveObstacles(const Log& log, const Log& final_board);
  void Take(const Core::Match3::ReplayedPlay& play);
  void GoToNextTurn();

  Core::Match3::Board _board;
  std::array<Side, 2> _sides;
  int _turn = 0;
  int _remaining_moves = MovesPerTurn;
  int _plays = 0;  // in this turn
  Phase _phase = Phase::Waiting;
};

}  // namespace Glintara::Servers
