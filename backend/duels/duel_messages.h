#pragma once

#include "backend/duels/duel.h"
#include "game/protocol/messages/match_responses.h"

namespace Glintara::Servers {

// A match as it is told to the clients. The table adds who plays, and for how long.

Network::Socket::Response::StartGameResponse DescribeStart(const Duel& duel);
/// For a client that comes back in the middle of it.
Network::Socket::Response::ReconnectData DescribeDuel(const Duel& duel);

}  // namespace Glintara::Servers
