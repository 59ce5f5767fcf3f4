#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "game/duel/game_data.h"
#include "game/match3/tiles/level_builder.h"

namespace Glintara::Views::Game {

/// The settings of a match that a developer wants to try out.
struct GameDebugData {
  std::vector<int> Board;  // encoded tiles; none: a new board
  int TotalRound = 0;
  int CurrentRound = 0;  // from 1
};

}  // namespace Glintara::Views::Game

/// The matches that need no server.
namespace Glintara::Config {

struct OfflineMatch {
  Data::GameData Game;
  Core::Match3::Board Board;
};

/// The scripted match with which every player starts.
OfflineMatch TutorialMatch();

/// The match that lies still behind the pages with the rules. Its rival has no name, because the
/// real one is looked for afterwards.
OfflineMatch SoftTutorialMatch(const Network::Socket::Response::PlayerInfo& user);

/// A match for testing, on the developer's board or on a new one from `seed`. None when the
/// developer's board isn't valid.
std::optional<OfflineMatch> TestMatch(const Views::Game::GameDebugData& debug_data,
                                      std::uint32_t seed);

}  // namespace Glintara::Config
