#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "game/protocol/messages/match_records.h"
#include "game/protocol/messages/message_base.h"

/// What the game server says about a match. Lists with a value for each player go by position: 0 or
/// 1. Nothing here is checked yet: `GameManager` does that before it uses any of it.
namespace Glintara::Network::Socket::Response {

struct JoinTableResponse : GameResponseBase {
  static constexpr int Command = 4;
  std::optional<std::vector<PlayerInfo>> Players;
  int RematchTimeInSeconds = 0;
  std::int64_t TableId = 0;

  static void Members(auto& r, auto&& member) {
    member("Players", r.Players);
    member("RematchTimeInSeconds", r.RematchTimeInSeconds);
    member("TableId", r.TableId);
  }
  std::string ToString() const;
};

/// The player sits down at a table because of a friend's challenge.
struct JoinChallengeResponse : JoinTableResponse {
  static constexpr int Command = 9993;
  int ChoiceTimeInSeconds = 0;  // for the boosters; 0 when the server doesn't say

  static void Members(auto& r, auto&& member) {
    JoinTableResponse::Members(r, member);
    member("ChoiceTimeInSeconds", r.ChoiceTimeInSeconds);
  }
  std::string ToString() const;
};

struct StartGameResponse : GameResponseBase {
  static constexpr int Command = 5;
  std::optional<std::vector<int>> Board;    // one encoded tile each
  std::optional<std::vector<int>> Weights;  // of the colors that refills draw, red to orange
  int StartingPosition = 0;
  int TotalTurnCount = 0;
  int TurnsPerUser = 0;  // moves in each turn
  int ScoreMultiplier = 0;
  std::optional<std::vector<std::vector<EBoosterType>>> SelectedBoosters;  // attack, score, defence
  int TurnTime = 0;  // seconds, as all times here
  int AttackTurnTime = 0;
  std::optional<std::vector<std::vector<int>>> ActivationCosts;  // attack, score, defence
  std::int64_t GameId = 0;

  static void Members(auto& r, auto&& member) {
    member("Board", r.Board);
    member("Weights", r.Weights);
    member("StartingPosition", r.StartingPosition);
    member("TotalTurnCount", r.TotalTurnCount);
    member("TurnsPerUser", r.TurnsPerUser);
    member("ScoreMultiplier", r.ScoreMultiplier);
    member("SelectedBoosters", r.SelectedBoosters);
    member("TurnTime", r.TurnTime);
    member("AttackTurnTime", r.AttackTurnTime);
    member("ActivationCosts", r.ActivationCosts);
    member("GameId", r.GameId);
  }
  std::string ToString() const;
};

struct GetGameStateResponse : GameResponseBase {
  static constexpr int Command = 20;
  std::optional<ReconnectData> GameState;

  static void Members(auto& r, auto&& member) { member("GameState", r.GameState); }
};

/// Something that happens in a match. If its screen isn't open yet, it hears this as soon as it is:
/// see `GameService::CatchUp`.
struct MatchEvent : GameResponseBase {};

/// A move is sent to both players, but its log only to the one who hasn't made it. So an empty log
/// is a move of the rival, too, and a missing one is the player's own.
struct MoveResponse : MatchEvent {
  static constexpr int Command = 6;
  std::optional<std::vector<int>> MoveData;
  bool HasExtraMove = false;
  int Score = 0;
  bool IsValid = false;

  static void Members(auto& r, auto&& member) {
    member("MoveData", r.MoveData);
    member("HasExtraMove", r.HasExtraMove);
    member("Score", r.Score);
    member("IsValid", r.IsValid);
  }
};

struct UseScoreBoosterResponse : MatchEvent {
  static constexpr int Command = 13;
  std::optional<std::vector<int>> MoveData;  // as in `MoveResponse`
  int Score = 0;
  int DelayTimeInMilliseconds = 0;  // how long the clock stands still for it

  static void Members(auto& r, auto&& member) {
    member("MoveData", r.MoveData);
    member("Score", r.Score);
    member("DelayTimeInMilliseconds", r.DelayTimeInMilliseconds);
  }
  std::string ToString() const;
};

struct UseAttackBoosterResponse : MatchEvent {
  static constexpr int Command = 15;
  std::optional<std::vector<int>> MoveData;  // as in `MoveResponse`
  bool IsBlocked = false;                    // by the other player's shield

  static void Members(auto& r, auto&& member) {
    member("MoveData", r.MoveData);
    member("IsBlocked", r.IsBlocked);
  }
};

struct TurnStartResponse : MatchEvent {
  static constexpr int Command = 7;
};

struct TurnEndResponse : MatchEvent {
  static constexpr int Command = 8;
  std::optional<std::vector<int>> FinalBoard;
  std::optional<std::vector<int>> MoveData;  // removes the obstacles that are left

  static void Members(auto& r, auto&& member) {
    member("FinalBoard", r.FinalBoard);
    member("MoveData", r.MoveData);
  }
};

struct AttackTurnStartResponse : MatchEvent {
  static constexpr int Command = 14;
  std::optional<std::vector<int>> FinalBoard;
  std::optional<std::vector<int>> MoveData;  // as in `TurnEndResponse`

  static void Members(auto& r, auto&& member) {
    member("FinalBoard", r.FinalBoard);
    member("MoveData", r.MoveData);
  }
};

struct TieBreakerResponse : MatchEvent {
  static constexpr int Command = 17;
};

/// What a match is worth, before the multipliers of streak and league.
struct GameEndResponse : MatchEvent {
  static constexpr int Command = 9;
  int Winner = 0;  // a position
  std::int64_t BaseTrophyIncrease = 0;
  std::int64_t BaseTrophyDecrease = 0;
  std::int64_t BaseCoinChange = 0;
  int BaseBatteryChange = 0;  // points in the league
  int StreakModeMultiplier = 0;
  std::optional<std::vector<int>> Scores;  // by position

  static void Members(auto& r, auto&& member) {
    member("Winner", r.Winner);
    member("BaseTrophyIncrease", r.BaseTrophyIncrease);
    member("BaseTrophyDecrease", r.BaseTrophyDecrease);
    member("BaseCoinChange", r.BaseCoinChange);
    member("BaseBatteryChange", r.BaseBatteryChange);
    member("StreakModeMultiplier", r.StreakModeMultiplier);
    member("Scores", r.Scores);
  }
};

/// One of the two players has left.
struct LeaveTableResponse : MatchEvent {
  static constexpr int Command = 12;
};

/// The rival wants a rematch.
struct RematchResponse : GameResponseBase {
  static constexpr int Command = 21;
};

struct SelectBoosterResponse : GameResponseBase {
  static constexpr int Command = 22;
};

struct OpponentDisconnectedResponse : MatchEvent {
  static constexpr int Command = 9998;
  int TechnicalLossTimerInSeconds = 0;  // until the rival loses the match

  static void Members(auto& r, auto&& member) {
    member("TechnicalLossTimerInSeconds", r.TechnicalLossTimerInSeconds);
  }
};

struct OpponentReconnectedResponse : MatchEvent {
  static constexpr int Command = 9997;
};

}  // namespace Glintara::Network::Socket::Response
