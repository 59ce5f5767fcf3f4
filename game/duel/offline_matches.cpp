/*
 * Builds the starting data and the board of matches that are played without a server. The two
 * tutorials have fixed boards, drawn as letters; the test match takes a developer's board or makes
 * one from a seed. The functions keep no state, and each call gives a new match that belongs to
 * the caller. The user comes first in each list of players and so has seat 0.
 */
#include "game/duel/offline_matches.h"

#include <array>
#include <string>
#include <utility>

#include "engine/storage/texts.h"
#include "game/match3/moves/booster_type.h"
#include "game/match3/tiles/board_creator.h"
#include "game/match3/tiles/board_drawing.h"

namespace Glintara::Config {

namespace {

using Core::Match3::AllColorsAlike;
using Core::Match3::Board;
using Core::Match3::EBoosterType;
using Core::Match3::SpawnerPreset;
using Network::Socket::Response::PlayerInfo;

// One colour weighs three times as much as each of the others, 60 of 160 in all. This goes into
// the making of a new test board alone; the match itself gets AllColorsAlike.
constexpr SpawnerPreset MostlyRed{60, 20, 20, 20, 20, 20};

// The names are looked up at each call, so the texts must be loaded before a match is built.
std::array<PlayerInfo, 2> YouAndRival() {
  auto& texts = Engine::Texts::Current();
  return {PlayerInfo{.UserId = 1, .Name = texts.Get("Tutorial/you"), .Coins = 100, .Trophy = 100},
          PlayerInfo{.UserId = 2, .Name = texts.Get("Tutorial/rival"), .Coins = 100, .Trophy = 50}};
}

}  // namespace

// Four turns make two rounds for two players. The rows are drawn from the top down, while tile 0
// is at the bottom left, here the O of the last row. Whoever changes a letter must leave no three
// alike in a line and at least one move that makes a match; the tests check both.
OfflineMatch TutorialMatch() {
  return {.Game = {.ColorWeights = AllColorsAlike,
                   .TotalTurnCount = 4,
                   .Players = YouAndRival(),
                   .SelectedBoosters = {{
                       {EBoosterType::Ice, EBoosterType::Lightning, EBoosterType::Shield},
                       {EBoosterType::Ice, EBoosterType::LineBomb, EBoosterType::Shield},
                   }}},
          .Board = Core::Match3::DrawBoard({
              "RBGRBGRB",
              "YPOYPYYP",
              "GRGRBGPY",
              "OYPBPOBG",
              "ROBRBGRB",
              "YPOYPOYP",
              "GRBRBGRB",
              "OYPYPOPY",
          })};
}

OfflineMatch SoftTutorialMatch(const PlayerInfo& user) {
  constexpr Data::ChosenBoosters Boosters = {EBoosterType::Ice, EBoosterType::Hammer,
                                             EBoosterType::Shield};
  return {.Game = {.ColorWeights = AllColorsAlike,
                   .Players = {user, PlayerInfo{.UserId = 2}},
                   .SelectedBoosters = {Boosters, Boosters}},
          .Board = Core::Match3::DrawBoard({
              "BBOPBRPO",
              "RRBBYOYO",
              "RGBRPGRR",
              "YPGYRRBP",
              "OOYRRBRP",
              "OPYRGROB",
              "BPRPRBBR",
              "RRBRRYBB",
          })};
}

// Rounds become turns by way of the number of players: round 2 of 3 starts at turn (2 - 1) * 2 = 2
// of 6.
std::optional<OfflineMatch> TestMatch(const Views::Game::GameDebugData& debug_data,
                                      std::uint32_t seed) {
  // The seed counts just for a new board; a developer's board comes out the same with any seed.
  std::optional<Board> board = debug_data.Board.empty() ? CreateMatchBoard(MostlyRed, seed)
                                                        : Core::Match3::LevelBuilder::Build(
                                                              debug_data.Board, AllColorsAlike);
  // A board such as {4}, with one tile instead of 64, ends here.
  if (!board) return {};
  return OfflineMatch{
      .Game = {.ColorWeights = AllColorsAlike,
               .CurrentTurn = (debug_data.CurrentRound - 1) * Data::GameData::PlayerCount,
               .TotalTurnCount = debug_data.TotalRound * Data::GameData::PlayerCount,
               .Players = YouAndRival(),
               .IsTurnStarted = true,
               .SelectedBoosters = {{
                   {EBoosterType::Mine, EBoosterType::SlingShot, EBoosterType::Shield},
                   {EBoosterType::Ice, EBoosterType::Lightning, EBoosterType::Shield},
               }}},
      .Board = *std::move(board)};
}

}  // namespace Glintara::Config
