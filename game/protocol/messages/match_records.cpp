/*
 * Turns the state of a running match into one long line of text, with the players put together
 * first. The boosters, their fill counts and the activation costs are left out of it.
 */
#include "game/protocol/messages/match_records.h"

#include "game/protocol/messages/message_text.h"

namespace Glintara::Network::Socket::Response {

using Qorvel::Core::Format;

std::string ReconnectData::ToString() const {
  std::string players;
  // A missing list counts as an empty one. `value_or` returns a new vector, which the loop keeps
  // alive until it ends.
  for (const PlayerInfo& player : Players.value_or(std::vector<PlayerInfo>())) {
    players += Format(" [{0}] ", Describe(player));
  }
  // The text is joined from three formats, and the placeholders of each start again at 0.
  return Format(
             "[IsAttackTurnStarted: {0}, TableId: {1}, GameId: {2}, Board:  [{3}] , "
             "Weights:  [{4}] , TurnTime: {5}, AttackTurnTime: {6}, ",
             IsAttackTurnStarted, TableId, GameId, Joined(Board), Joined(Weights), TurnTime,
             AttackTurnTime) +
         Format(
             "TurnPosition: {0}, CurrentTurn: {1}, TotalTurnCount: {2}, MovesPerTurn: {3}, "
             "Players: {4}, RemainingMoveCount: {5}, IsTurnStarted: {6}, ",
             TurnPosition, CurrentTurn, TotalTurnCount, MovesPerTurn, players, RemainingMoveCount,
             IsTurnStarted) +
         Format("Scores: [{0}], ScoreMultiplier: {1}, RemainingTurnTime: {2}]", Joined(Scores),
                ScoreMultiplier, RemainingTurnTime);
}

}  // namespace Glintara::Network::Socket::Response
