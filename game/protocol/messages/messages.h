#pragma once

#include "game/protocol/messages/friend_responses.h"
#include "game/protocol/messages/league_responses.h"
#include "game/protocol/messages/match_responses.h"
#include "game/protocol/messages/message_codec.h"
#include "game/protocol/messages/player_responses.h"
#include "game/protocol/messages/requests.h"

/// Every message between client and game server. A new one is added here, too.
namespace Glintara::Network::Socket {

using Requests =
    Union<Request::GameRequestBase, Request::PingRequest, Request::AuthenticateRequest,
          Request::MatchMakeRequest, Request::MoveRequest, Request::TurnStartRequest,
          Request::TurnEndRequest, Request::CancelMatchMakeRequest, Request::LeaveTableRequest,
          Request::UseScoreBoosterRequest, Request::AttackTurnStartRequest,
          Request::UseAttackBoosterRequest, Request::GetGameStateRequest, Request::RematchRequest,
          Request::SelectBoosterRequest, Request::SaveMultiplierRequest, Request::CheatRequest,
          Request::GetOnlineFriendsRequest, Request::FriendChallengeRequest,
          Request::AcceptChallengeRequest, Request::DenyChallengeRequest>;

using Responses =
    Union<Response::GameResponseBase, Response::PingResponse, Response::AuthenticateResponse,
          Response::MatchMakeResponse, Response::JoinTableResponse, Response::StartGameResponse,
          Response::MoveResponse, Response::TurnStartResponse, Response::TurnEndResponse,
          Response::GameEndResponse, Response::CancelMatchMakeResponse,
          Response::UserInfoChangeResponse, Response::LeaveTableResponse,
          Response::UseScoreBoosterResponse, Response::AttackTurnStartResponse,
          Response::UseAttackBoosterResponse, Response::TieBreakerResponse,
          Response::EpisodeIncreasedResponse, Response::GetGameStateResponse,
          Response::RematchResponse, Response::SelectBoosterResponse, Response::LeagueEndResponse,
          Response::JoinLeagueResponse, Response::SaveMultiplierResponse,
          Response::LeagueInfoResponse, Response::LeagueLoseResponse, Response::LeagueWinResponse,
          Response::LeagueClosedResponse, Response::SocketDisconnectedResponse,
          Response::GetOnlineFriendsResponse, Response::JoinChallengeResponse,
          Response::FriendChallengeResponse, Response::ChallengeAcceptedResponse,
          Response::ChallengeDeniedResponse, Response::OpponentReconnectedResponse,
          Response::OpponentDisconnectedResponse, Response::ServerMaintenanceResponse>;

}  // namespace Glintara::Network::Socket
