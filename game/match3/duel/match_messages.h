#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "game/match3/moves/booster_type.h"

/// What the game server says about a match. Lists go by position, the seat of a player: 0 or 1.
/// Nothing here is checked yet: the match state does that before it takes anything over.
namespace Glintara::Network::Socket::Response {

using Core::Match3::EBoosterType;

struct PlayerInfo {
  std::int64_t UserId = 0;  // below 0: a bot, whose moves this client makes
  std::string Name;
  std::int64_t Coins = 0;
  std::int64_t Trophy = 0;

  friend bool operator==(const PlayerInfo&, const PlayerInfo&) = default;
};

struct JoinTableResponse {
  std::vector<PlayerInfo> Players;
  int RematchTimeInSeconds = 0;
  std::int64_t TableId = 0;
};

/// The table of a friend's challenge.
struct JoinChallengeResponse : JoinTableResponse {};

struct StartGameResponse {
  std::optional<std::vector<int>> Board;    // one encoded tile each
  std::optional<std::vector<int>> Weights;  // of the colors that refills draw, red to orange
  int StartingPosition = 0;
  int TotalTurnCount = 0;
  int TurnsPerUser = 0;  // moves in each turn
  int ScoreMultiplier = 0;
  std::vector<std::vector<EBoosterType>> SelectedBoosters;  // attack, score, defence
  int TurnTime = 0;                                         // seconds, as all times here
  int AttackTurnTime = 0;
  std::vector<std::vector<int>> ActivationCosts;  // red, blue, yellow
  std::int64_t GameId = 0;
};

/// A match that goes on after the connection was lost.
struct ReconnectData {
  std::optional<std::vector<int>> Board;
  std::optional<std::vector<int>> Weights;
  int TurnPosition = 0;
  int CurrentTurn = 0;
  int TotalTurnCount = 0;
  int MovesPerTurn = 0;
  int RemainingMoveCount = 0;
  std::vector<PlayerInfo> Players;
  bool IsTurnStarted = false;
  std::vector<int> Scores;
  int ScoreMultiplier = 0;
  std::vector<std::vector<EBoosterType>> SelectedBoosters;
  std::vector<std::vector<std::uint8_t>> BoosterFillCounts;  // red, blue, yellow
  int TurnTime = 0;
  int AttackTurnTime = 0;
  int RemainingTurnTime = 0;
  bool IsAttackTurnStarted = false;
  std::vector<std::vector<int>> ActivationCosts;
  std::int64_t TableId = 0;
  std::int64_t GameId = 0;
};

struct GameEndResponse {
  int Winner = 0;  // a position
};

}  // namespace Glintara::Network::Socket::Response
