/*
 * Turns a play into at most one server request, chosen by the booster that was used. Score and
 * attack boosters have requests of their own, and any other booster sends nothing. Only a play
 * without a booster reaches the MoveRequest at the end, which also carries how far the move filled
 * each booster.
 */
#include "game/session/send_play.h"

#include "game/match3/moves/booster_type.h"
#include "game/protocol/messages/requests.h"

namespace Glintara::Views::Game {

using namespace Core::Match3;
using namespace Network::Socket::Request;

void SendPlay(Network::GameService& server, const PlayData& play) {
  if (BoosterUtils::IsScoreBooster(play.UsedBoosterType)) {
    return server.SendRequest(UseScoreBoosterRequest{.MoveData = play.Moves,
                                                     .FinalBoard = play.BoardLastState,
                                                     .Score = play.Score,
                                                     .DelayTimeInMilliseconds = play.TotalTime});
  }
  if (BoosterUtils::IsAttackBooster(play.UsedBoosterType)) {
    return server.SendRequest(
        UseAttackBoosterRequest{.MoveData = play.Moves, .FinalBoard = play.BoardLastState});
  }
  if (play.UsedBoosterType != EBoosterType::None) return;  // a shield works by itself
  // Each count travels as one byte, in the order attack, score, defence, so it has to lie within 0
  // to 255.
  const auto byte = [](int count) { return static_cast<std::uint8_t>(count); };
  const auto& [attack, score, defence] = play.BoosterFillCounts;
  server.SendRequest(MoveRequest{
      .MoveData = play.Moves,
      .FinalBoard = play.BoardLastState,
      .HasExtraMove = play.HasExtraMove,
      .IsValid = play.IsValid,
      .Score = play.Score,
      .BoosterFillCounts = Network::Socket::Bytes{byte(attack), byte(score), byte(defence)}});
}

}  // namespace Glintara::Views::Game
