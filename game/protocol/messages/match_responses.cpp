/*
 * Turns some of the match responses into text for reading. The two responses about joining a table
 * share `TableText`, and the others format their own fields after the `Head`.
 */
#include "game/protocol/messages/match_responses.h"

#include "game/protocol/messages/message_text.h"

namespace Glintara::Network::Socket::Response {

using Qorvel::Core::Format;

namespace {

// The head is made by the caller, where the full type is known. In here a `JoinChallengeResponse`
// is just a `JoinTableResponse`, whose `Command` is 4 instead of 9993.
std::string TableText(const JoinTableResponse& table, const std::string& head) {
  std::string players;
  for (const PlayerInfo& player : table.Players.value_or(std::vector<PlayerInfo>())) {
    // The rematch time belongs to the table, so it is repeated with each player; without players
    // it doesn't show.
    players += Format(" [{0} {1}] ", Describe(player), table.RematchTimeInSeconds);
  }
  return Format("[JoinTableResponse {0}, TableId: {1}, Players: [{2}]]", head, table.TableId,
                players);
}

}  // namespace

std::string JoinTableResponse::ToString() const {
  return TableText(*this, Head(*this));
}

// The table's text keeps its own name, so both type names appear. `ChoiceTimeInSeconds` isn't part
// of it.
std::string JoinChallengeResponse::ToString() const {
  return "JoinChallengeResponse " + TableText(*this, Head(*this));
}

// Leaves out the selected boosters and the activation costs.
std::string StartGameResponse::ToString() const {
  return Format(
      "[StartGameResponse {0}, GameId: {1}, Board: {2}, Weights: {3}, StartingPosition: {4}, "
      "TotalTurnCount: {5}, TurnsPerUser: {6}, ScoreMultiplier: {7}, TurnTime: {8}, "
      "AttackTurnTime: {9}]",
      Head(*this), GameId, ListText(Board), ListText(Weights), StartingPosition, TotalTurnCount,
      TurnsPerUser, ScoreMultiplier, TurnTime, AttackTurnTime);
}

std::string UseScoreBoosterResponse::ToString() const {
  return Format(
      "[UseScoreBoosterResponse {0}, DelayTimeInMilliseconds: {1}, MoveData: {2}, Score: {3}]",
      Head(*this), DelayTimeInMilliseconds, ListText(MoveData), Score);
}

}  // namespace Glintara::Network::Socket::Response
