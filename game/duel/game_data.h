#pragma once

#include <array>

#include "engine/runtime/clock.h"
#include "game/match3/moves/booster_calculator.h"
#include "game/match3/moves/chosen_boosters.h"
#include "game/match3/tiles/tile.h"
#include "game/protocol/messages/match_records.h"

namespace Glintara::Data {

/// A match as the server describes it. Arrays have an entry for each player, by position.
struct GameData {
  static constexpr int PlayerCount = 2;
  template <class T>
  using PerPlayer = std::array<T, PlayerCount>;

  Core::Match3::SpawnerPreset ColorWeights;  // of the stones that refills bring
  int TurnPosition = 0;                      // whose turn it is
  int CurrentTurn = 0;                       // counts both players' turns, from 0
  int TotalTurnCount = 10;
  int MovesPerTurn = 2;
  int RemainingMoves = 2;
  PerPlayer<Network::Socket::Response::PlayerInfo> Players;
  bool IsTurnStarted = false;
  bool IsAttackTurnStarted = false;
  PerPlayer<int> Scores{};
  int ScoreMultiplier = 10;  // points for a stone
  PerPlayer<ChosenBoosters> SelectedBoosters;
  PerPlayer<Core::Match3::MeterCounts> BoosterFillCounts;
  PerPlayer<Core::Match3::MeterCounts> ActivationCosts{{{3, 3, 4}, {3, 3, 4}}};
  Engine::Seconds TurnTime{30};
  Engine::Seconds AttackTurnTime{15};
  Engine::Seconds RemainingTurnTime{30};  // when the match was loaded
  Engine::Seconds RematchTime{20};        // how long a rematch is offered

  int MyPosition = 0;
  int TheirPosition() const { return 1 - MyPosition; }

  const Network::Socket::Response::PlayerInfo& MyPlayerInfo() const { return Players[MyPosition]; }
  const Network::Socket::Response::PlayerInfo& TheirPlayerInfo() const {
    return Players[TheirPosition()];
  }
  int MyScore() const { return Scores[MyPosition]; }
  int TheirScore() const { return Scores[TheirPosition()]; }
};

}  // namespace Glintara::Data
