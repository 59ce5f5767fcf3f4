#pragma once

#include "engine/runtime/current.h"
#include "engine/runtime/task.h"

namespace Glintara::Systems {

/// Offers guests to connect a social account: after a match that they have won, once in a run of
/// the game, and after the second time only every eight days.
class FacebookConnectSystem {
 public:
  static FacebookConnectSystem& Current() { return *Engine::current<FacebookConnectSystem>; }

  /// For whoever has just signed in. What earlier versions have counted for the device is theirs.
  static void TakeOver();

  void SetMatchWon() { _match_won = true; }

  /// Ends when the player has answered, or at once when it isn't time for the offer.
  Engine::Task<> CheckAndShow();

 private:
  bool IsDue() const;

  bool _match_won = false;
  bool _shown_in_session = false;
  Engine::MakeCurrent<FacebookConnectSystem> _current{*this};
};

}  // namespace Glintara::Systems
