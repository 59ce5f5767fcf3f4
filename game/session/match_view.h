#pragma once

#include <string>
#include <vector>

#include "engine/runtime/clock.h"
#include "engine/runtime/task.h"
#include "game/match3/moves/replay.h"

namespace Glintara::Views::Game {

/// What players are told in large letters, or in pictures, before the match goes on.
enum class MatchNews { Turn, AttackTurn, LastRound, TieBreaker, ExtraMove, ShieldBlocks };

/// What players see of a match. It decides nothing: `MatchFlow` does, and tests play whole matches
/// without a picture.
class MatchView {
 public:
  virtual ~MatchView() = default;

  // Each of these ends when the player has seen it, and everything lies still.

  virtual Engine::Task<> Open() = 0;
  /// Shows a play of the player on turn, and how its earnings arrive. The match has taken it.
  virtual Engine::Task<> Replay(std::vector<Core::Match3::BoardCommand> commands,
                                Core::Match3::ReplayedPlay play) = 0;
  virtual Engine::Task<> Announce(MatchNews news) = 0;

  /// Shows the current turns, moves, boosters and time.
  virtual void Refresh() = 0;
  /// The player can move again. Called after their last move has been played out.
  virtual void LetPlayerMove() = 0;
  /// The rival has lost the connection during their turn. If they aren't back after this time, the
  /// player wins.
  virtual void ShowRivalAway(Engine::Seconds time_to_come_back) = 0;
  virtual void ShowRivalBack() = 0;
  /// The connection is lost, or the match has to be loaded again. Nobody can move any more.
  virtual void ShowConnectionLost() = 0;
  virtual void ChangeScene(std::string scene) = 0;
};

}  // namespace Glintara::Views::Game
