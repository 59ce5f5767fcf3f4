/*
 * Turns league responses into text, each from its type name, the shared `Head` and its own fields.
 * `LeagueEndResponse` and `JoinLeagueResponse` add no fields and get no text of their own here.
 */
#include "game/protocol/messages/league_responses.h"

#include "game/protocol/messages/message_text.h"

namespace Glintara::Network::Socket::Response {

using Qorvel::Core::Format;

// The cost comes before the index, the other way round than in the record, so the arguments must
// keep to the order of the text.
std::string SaveMultiplierResponse::ToString() const {
  return Format("SaveMultiplierResponse {0} Cost : {1}, OldMultiplierIndex, {2}", Head(*this), Cost,
                OldMultiplierIndex);
}

// The placeholders count from 0, the head, to 8, the capacity. A field put in between shifts all
// numbers after it.
std::string LeagueInfoResponse::ToString() const {
  return Format(
      "[LeagueInfoResponse {0}, LeagueName : {1}, RemainingTimeInSeconds : {2}, "
      "Multipliers : [{3}], MultiplierIndex : {4} LeagueId : {5} GroupId : {6} "
      "LeagueDuration : {7} LeaderboardCapacity : {8}",
      Head(*this), LeagueName, RemainingTimeInSeconds, Joined(Multipliers), MultiplierIndex,
      LeagueId, GroupId, LeagueDuration, LeaderboardCapacity);
}

std::string LeagueLoseResponse::ToString() const {
  return "LeagueLoseResponse " + Head(*this);
}

std::string LeagueWinResponse::ToString() const {
  return Format("LeagueWinResponse {0} NewMultiplierIndex : {1}, BatteryChange : {2}", Head(*this),
                NewMultiplierIndex, BatteryChange);
}

std::string LeagueClosedResponse::ToString() const {
  return Format("LeagueClosedResponse {0} RemainingTime : {1}", Head(*this), RemainingTime);
}

}  // namespace Glintara::Network::Socket::Response
