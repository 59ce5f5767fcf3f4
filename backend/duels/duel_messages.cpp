/*
 * Copies a duel into the message that starts a match and into the one that lets a client rejoin
 * it. Both build the board, colour weights, boosters and costs with the same helpers, so a client
 * reads them alike in either case. Lists about players go by position, 0 before 1, and the duel is
 * only read.
 */
#include "backend/duels/duel_messages.h"

#include <vector>

#include "game/match3/moves/booster_type.h"
#include "game/match3/tiles/board_state.h"

namespace Glintara::Servers {

using namespace Network::Socket::Response;
using Core::Match3::Board;
using Core::Match3::EBoosterType;
using Core::Match3::MeterCounts;

namespace {

std::vector<int> Encode(const Board& board) {
  std::vector<int> tiles;
  Core::Match3::BoardState(board).AppendSerialized(tiles);
  return tiles;
}

std::vector<int> WeightList() {
  constexpr auto Weights = Duel::ColorWeights;
  // The list carries no names, so the order of the colours is part of the message and must stay as
  // it is.
  return {Weights.RedWeight,    Weights.GreenWeight, Weights.BlueWeight,
          Weights.YellowWeight, Weights.PinkWeight,  Weights.OrangeWeight};
}

std::vector<std::vector<EBoosterType>> BoostersOf(const Duel& duel) {
  std::vector<std::vector<EBoosterType>> boosters;
  for (int position : {0, 1}) {
    const auto& own = duel.SideOf(position).Boosters;
    // The same order as in `MetersOf`, so that one index finds a booster, its cost and its fill.
    boosters.push_back({own.Attack, own.Score, own.Defence});
  }
  return boosters;
}

/// By position: attack, score, defence.
template <class List>
std::vector<List> MetersOf(const Duel& duel, MeterCounts Duel::Side::* meters) {
  using Number = typename List::value_type;
  // The member pointer picks the costs or the fills, and `List` the type that the message wants.
  // The casts are needed because braces refuse a narrowing conversion. The result is one list of
  // three numbers for each position.
  std::vector<List> lists;
  for (int position : {0, 1}) {
    const MeterCounts& counts = duel.SideOf(position).*meters;
    lists.push_back({static_cast<Number>(counts.Attack), static_cast<Number>(counts.Score),
                     static_cast<Number>(counts.Defence)});
  }
  return lists;
}

}  // namespace

// Leaves out turn, scores and fills, which a new duel has at their initial values. It therefore
// suits a duel that nobody has played in yet.
StartGameResponse DescribeStart(const Duel& duel) {
  StartGameResponse start;
  start.Board = Encode(duel.Board());
  start.Weights = WeightList();
  start.TotalTurnCount = Duel::TurnCount;
  start.TurnsPerUser = Duel::MovesPerTurn;
  start.ScoreMultiplier = Duel::ScoreMultiplier;
  start.SelectedBoosters = BoostersOf(duel);
  start.ActivationCosts = MetersOf<std::vector<int>>(duel, &Duel::Side::Costs);
  return start;
}

ReconnectData DescribeDuel(const Duel& duel) {
  ReconnectData match;
  match.Board = Encode(duel.Board());
  match.Weights = WeightList();
  // Follows from the turn below: turn 7 belongs to position 1.
  match.TurnPosition = duel.TurnPosition();
  match.CurrentTurn = duel.Turn();
  match.TotalTurnCount = Duel::TurnCount;
  match.MovesPerTurn = Duel::MovesPerTurn;
  match.RemainingMoveCount = duel.RemainingMoves();
  match.IsTurnStarted = duel.IsTurnStarted();
  match.Scores = {duel.SideOf(0).Score, duel.SideOf(1).Score};
  match.ScoreMultiplier = Duel::ScoreMultiplier;
  match.SelectedBoosters = BoostersOf(duel);
  // The fills change during play, so a returning client needs them besides the costs to draw its
  // meters.
  match.BoosterFillCounts = MetersOf<Network::Socket::Bytes>(duel, &Duel::Side::Fills);
  match.IsAttackTurnStarted = duel.IsAttackTurn();
  match.ActivationCosts = MetersOf<std::vector<int>>(duel, &Duel::Side::Costs);
  return match;
}

}  // namespace Glintara::Servers
