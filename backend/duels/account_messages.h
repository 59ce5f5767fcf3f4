#pragma once

#include "backend/duels/leagues.h"
#include "backend/world/world.h"
#include "game/protocol/messages/league_responses.h"
#include "game/protocol/messages/player_responses.h"

namespace Glintara::Servers {

/// What the player owns, as it is told to the client: when signing in, and after each change.
Network::Socket::Response::AuthenticateResponse DescribeAccount(World& world, int player);
Network::Socket::Response::UserInfoChangeResponse DescribeChange(World& world, int player);
/// What reaching an episode has brought to the player.
Network::Socket::Response::EpisodeIncreasedResponse DescribeEpisode(int number);
Network::Socket::Response::LeagueInfoResponse DescribeLeague(const Leagues& leagues,
                                                             const Player& player);
/// Offers to sell back the multiplier that the last match has cost.
Network::Socket::Response::SaveMultiplierResponse DescribeOffer(int lost_multiplier_index);
/// Says that the leagues are closed, and for how long.
Network::Socket::Response::LeagueClosedResponse DescribeBreak(const Leagues& leagues);

}  // namespace Glintara::Servers
