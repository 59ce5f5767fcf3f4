#pragma once

#include <cstdint>

#include "engine/runtime/current.h"
#include "engine/runtime/lifetime.h"
#include "game/protocol/messages/match_responses.h"

namespace Glintara::Systems {

/// How the last match has ended, and what it has changed for the player.
class GameEndStateSystem {
 public:
  static GameEndStateSystem& Current() { return *Engine::current<GameEndStateSystem>; }

  GameEndStateSystem();

  const Network::Socket::Response::GameEndResponse& GameEndResponse() const { return _response; }

  // What the player had at the end of the match, before it brought anything.

  std::int64_t LastTrophyCount() const { return _last_trophy_count; }
  std::int64_t LastCoinCount() const { return _last_coin_count; }
  int LastEpisodeIndex() const { return _last_episode_index; }

  // What it has brought, below 0 for a loss. The server says so a little later.

  std::int64_t TrophyDiff() const { return _trophy_diff; }
  std::int64_t CoinDiff() const { return _coin_diff; }

 private:
  void EndMatch(const Network::Socket::Response::GameEndResponse& response);
  void TrackLeague() const;
  void TakeResult();
  void LeaveMatchScreen();

  Network::Socket::Response::GameEndResponse _response;
  std::int64_t _last_trophy_count = 0;
  std::int64_t _last_coin_count = 0;
  int _last_episode_index = 0;
  std::int64_t _trophy_diff = 0;
  std::int64_t _coin_diff = 0;
  /// The match is over, and the server hasn't said yet what it has changed.
  bool _is_game_end = false;
  /// The match screen has shown the last move. Until then it still counts moves and scores.
  bool _is_seen_to_its_end = false;

  Engine::Lifetime _listening;
  Engine::MakeCurrent<GameEndStateSystem> _current{*this};
};

}  // namespace Glintara::Systems
