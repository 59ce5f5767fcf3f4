/*
 * Holds the records that match messages have in common: a player, and the whole state of a match
 * to resume. The state contains the players, and `GetGameStateResponse` carries it as an optional
 * field. Both list their fields in `Members`, which passes each one with its key to a visitor.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "game/match3/moves/booster_type_fwd.h"
#include "game/protocol/messages/message_base.h"

/// What several messages tell of a match. Lists with a value for each player go by position: 0
/// or 1.
namespace Glintara::Network::Socket::Response {

using Core::Match3::EBoosterType;

// `JoinTableResponse` and `ReconnectData` both hold lists of these.
struct PlayerInfo {
  std::int64_t UserId = 0;  // below 0: a bot, whose moves this client makes
  std::optional<std::string> Name;
  std::int64_t Coins = 0;
  std::int64_t Trophy = 0;

  static void Members(auto& r, auto&& member) {
    member("UserId", r.UserId);
    member("Name", r.Name);
    member("Coins", r.Coins);
    member("Trophy", r.Trophy);
  }
  // Compares all four fields, so the same user with other coins or trophies is not equal.
  friend bool operator==(const PlayerInfo&, const PlayerInfo&) = default;
};

/// A match that goes on after the connection was lost.
struct ReconnectData {
  // The lists are optional, so one that is missing differs from one that is empty. Code that reads
  // them has to allow for both.
  std::optional<std::vector<int>> Board;
  std::optional<std::vector<int>> Weights;
  int TurnPosition = 0;
  int CurrentTurn = 0;
  int TotalTurnCount = 0;
  int MovesPerTurn = 0;
  // The moves still left, while `MovesPerTurn` is the full number for a turn.
  int RemainingMoveCount = 0;
  std::optional<std::vector<PlayerInfo>> Players;
  bool IsTurnStarted = false;
  std::optional<std::vector<int>> Scores;
  int ScoreMultiplier = 0;
  // Lists within a list, so both the outer and the inner lengths need a check before an index is
  // used.
  std::optional<std::vector<std::vector<EBoosterType>>> SelectedBoosters;
  std::optional<std::vector<Bytes>> BoosterFillCounts;  // attack, score, defence
  int TurnTime = 0;
  int AttackTurnTime = 0;
  // What is left of the time, while `TurnTime` and `AttackTurnTime` are given apart from it.
  int RemainingTurnTime = 0;
  bool IsAttackTurnStarted = false;
  std::optional<std::vector<std::vector<int>>> ActivationCosts;
  std::int64_t TableId = 0;
  std::int64_t GameId = 0;

  // Follows the order of the fields above, which makes a forgotten one easy to spot. A field
  // without a line here is passed to no visitor and keeps its default.
  static void Members(auto& r, auto&& member) {
    member("Board", r.Board);
    member("Weights", r.Weights);
    member("TurnPosition", r.TurnPosition);
    member("CurrentTurn", r.CurrentTurn);
    member("TotalTurnCount", r.TotalTurnCount);
    member("MovesPerTurn", r.MovesPerTurn);
    member("RemainingMoveCount", r.RemainingMoveCount);
    member("Players", r.Players);
    member("IsTurnStarted", r.IsTurnStarted);
    member("Scores", r.Scores);
    member("ScoreMultiplier", r.ScoreMultiplier);
    member("SelectedBoosters", r.SelectedBoosters);
    member("BoosterFillCounts", r.BoosterFillCounts);
    member("TurnTime", r.TurnTime);
    member("AttackTurnTime", r.AttackTurnTime);
    member("RemainingTurnTime", r.RemainingTurnTime);
    member("IsAttackTurnStarted", r.IsAttackTurnStarted);
    member("ActivationCosts", r.ActivationCosts);
    member("TableId", r.TableId);
    member("GameId", r.GameId);
  }
  std::string ToString() const;
};

}  // namespace Glintara::Network::Socket::Response
