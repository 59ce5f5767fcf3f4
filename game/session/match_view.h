#pragma once

#include <string>
#include <vector>

#include "engine/runtime/clock.h"
#include "engine/runtime/task.h"

namespace Glintara::Views::Game {

/// A command log to be played on the board.
struct BoardPlay {
  std::vector<int> Log;
  bool IsMine = false;
  // What its stones earn for the player who made it.
  bool EarnsPoints = false;
  bool FillsMeters = false;
};

/// What players are told in large letters, or in pictures, before the match goes on.
enum class MatchNews { Turn, AttackTurn, LastRound, TieBreaker, ExtraMove, ShieldBlocks };

/// What players see of a match. It decides nothing: `MatchFlow` does, and tests play whole matches
/// without a picture.
class MatchView {
 public:
  virtual ~MatchView() = default;

  // Each ends when it has been seen, and everything lies still.

  virtual Engine::Task<> Open() = 0;
  /// Brings the board of the match along, and counts what the stones earn. False when the log can't
  /// have happened there.
  virtual Engine::Task<bool> Replay(BoardPlay play) = 0;
  virtual Engine::Task<> Announce(MatchNews news) = 0;

  /// Turns, moves, boosters or the clock have changed.
  virtual void Refresh() = 0;
  /// After their last move has been played out.
  virtual void LetPlayerMove() = 0;
  /// It is the rival's turn, and their connection is lost. After so long, the match is won.
  virtual void ShowRivalAway(Engine::Seconds time_to_come_back) = 0;
  virtual void ShowRivalBack() = 0;
  /// The connection is lost, or the match has to be loaded again. Nobody can move any more.
  virtual void ShowConnectionLost() = 0;
  virtual void ChangeScene(std::string scene) = 0;
};

}  // namespace Glintara::Views::Game
