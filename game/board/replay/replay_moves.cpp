/*
 * Turns the command log of one move into animations, one after another, with the board locked
 * throughout. `MoveAnimation` looks at the next command, and the `Play` for its kind takes it from
 * the log together with the commands that belong to the same moment. Power-ups go through a
 * `PowerUpChain`, so that blasts rather than the log decide when they go off. The sets of earning
 * tiles move on by one with each fall.
 */
#include "game/board/replay/replay_moves.h"

#include <algorithm>
#include <span>
#include <utility>
#include <variant>

#include "game/board/effects/animations.h"
#include "game/board/replay/power_up_chain.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;
using namespace Core::Match3;

namespace {

template <class... T>
bool IsAnyOf(const BoardCommand& command) {
  return (std::holds_alternative<T>(command) || ...);
}

/// Plays the animations of one move.
class MoveAnimation {
 public:
  MoveAnimation(BoardAnimationController& board, std::vector<BoardCommand> commands,
                std::vector<TileSet> earning)
      : _board(board), _commands(std::move(commands)), _earning(std::move(earning)) {
    // Mine hits would split a run: trigger, mine hit, trigger has to be taken as two triggers in
    // one chain.
    std::erase_if(_commands, IsAnyOf<HitMineObstacleCommand>);
    // A view into `_commands`, so it is set after the erasing, and `_commands` must not change
    // from here on.
    _rest = _commands;
  }

  Task<> Run() {
    // There has to be at least one set: the first is for everything before the first fall.
    _board.SetEarning(_earning.front());
    while (!_rest.empty()) {
      // Each `Play` has to take at least the command it is given, or this loop would never end.
      // The reference stays valid after that, as taking only shortens the view.
      co_await std::visit([this](const auto& next) { return Play(next); }, _rest.front());
    }
  }

 private:
  Task<> Play(const SwipeCommand& swipe) {
    Take<SwipeCommand>();
    return swipe.IsValid ? _board.PlayValidSwipeAnimation(swipe.StartTile, swipe.EndTile)
                         : _board.PlayInvalidSwipeAnimation(swipe.StartTile, swipe.EndTile);
  }

  Task<> Play(const MatchResult&) {
    co_await _board.Pause(0.03s);
    co_await PlayMatches();
    co_await _board.Pause(0.06s);
  }

  Task<> Play(const SpawnCommand&) { return PlayFalls(); }
  Task<> Play(const ShiftCommand&) { return PlayFalls(); }
  Task<> PlayFalls() {
    // The first fall switches to set 1, the second to set 2. `at` throws if the log has more falls
    // than there are sets.
    _board.SetEarning(_earning.at(++_fall_count));
    // Spawns and shifts in any mixture are one fall: spawn, shift, spawn makes a single animation.
    return _board.PlayFallAnimation(Take<SpawnCommand, ShiftCommand>());
  }

  Task<> Play(const TriggerPowerUpCommand& first) {
    PowerUpChain chain(_board, TakeTriggers());
    // A swipe that sets off a power-up may also make matches. They play at the same time, except
    // for a super stone, which is seen alone.
    if (first.PowerUp != EItemType::SuperStone) chain.Add(PlayMatches());
    chain.Reach(first.Tile);
    co_await chain.End();
  }

  Task<> Play(const TriggerComboCommand& combo) {
    Take<TriggerComboCommand>();
    PowerUpChain chain(_board, TakeTriggers());
    chain.Add(PlayCombo(_board, combo, chain.Reached()));
    // The blasts call back into `chain`, a local of this coroutine, so it has to wait here until
    // they have all ended.
    co_await chain.End();
  }

  Task<> Play(const UseBoosterCommand& use) {
    Take<UseBoosterCommand>();
    PowerUpChain chain(_board, TakeTriggers());
    chain.Add(PlayBooster(_board, use, chain.Reached()));
    co_await chain.End();
  }

  Task<> Play(const ShuffleCommand& shuffle) {
    Take<ShuffleCommand>();
    return _board.PlayShuffleAnimation(shuffle);
  }

  Task<> Play(const RemoveObstaclesCommand&) {
    Take<RemoveObstaclesCommand>();
    for (const int tile : MatchGrid.AllTiles()) _board.RemoveObstacle(tile);
    return _board.Pause(0.5s);
  }

  // Never played, as the constructor drops these commands, but `std::visit` needs an overload for
  // every kind.
  Task<> Play(const HitMineObstacleCommand&) { return Task<>::Done(); }

  /// Plays all matches that come next in the log at the same time.
  Task<> PlayMatches() {
    std::vector<Task<>> matches;
    for (const BoardCommand& command : Take<MatchResult>()) {
      const auto& match = std::get<MatchResult>(command);
      matches.push_back(MatchPatternUtils::CanMerge(match.PatternType)
                            ? _board.PlayMergeAnimation(match)
                            : _board.PlayMatchAnimation(match));
    }
    return WhenAll(std::move(matches));
  }

  std::vector<TriggerPowerUpCommand> TakeTriggers() {
    std::vector<TriggerPowerUpCommand> triggers;
    for (const BoardCommand& command : Take<TriggerPowerUpCommand>()) {
      triggers.push_back(std::get<TriggerPowerUpCommand>(command));
    }
    return triggers;
  }

  /// Takes the next commands from the log, as long as they are of these kinds.
  template <class... T>
  std::span<const BoardCommand> Take() {
    // Stops at the first command of another kind. If that is the very next one, the result is
    // empty and the log stays as it is.
    const auto end = std::ranges::find_if_not(_rest, IsAnyOf<T...>);
    const auto taken = _rest.first(static_cast<std::size_t>(end - _rest.begin()));
    _rest = _rest.subspan(taken.size());
    return taken;
  }

  BoardAnimationController& _board;
  std::vector<BoardCommand> _commands;
  std::span<const BoardCommand> _rest;
  std::vector<TileSet> _earning;
  std::size_t _fall_count = 0;
};

/// Keeps the board locked for as long as it lives.
class AnimationLock {
 public:
  explicit AnimationLock(BoardAnimationController& board) : _board(board) {
    _board.IncreaseAnimationLock();
  }
  ~AnimationLock() { _board.DecreaseAnimationLock(); }
  AnimationLock(const AnimationLock&) = delete;

 private:
  BoardAnimationController& _board;
};

}  // namespace

Task<> ReplayMoves(BoardAnimationController& board, std::vector<BoardCommand> commands,
                   std::vector<TileSet> earning) {
  // Lives in the coroutine, so the board is unlocked however the coroutine ends, also by an
  // exception.
  const AnimationLock lock(board);
  co_await MoveAnimation(board, std::move(commands), std::move(earning)).Run();
  co_await board.Pause(0.1s);
}

}  // namespace Glintara::Views::Game
