/*
 * Lets the game play itself: at the end of a frame, and at most once per half second, it looks at
 * what is on screen and answers with one tap or swipe. An open popup comes first; otherwise the
 * scene's name decides between a lobby button, the buttons after a duel and the duel's board. In a
 * duel, the lesson, the boosters and the best valid move are tried in turn. Between actions it
 * remembers the last scene it acted in and whether it still wants a rematch, which is how one duel
 * leads to one rematch and then to the exit.
 */
#include "app/auto_play.h"

#include <algorithm>
#include <initializer_list>
#include <string_view>

#include "engine/stage/objects/stage.h"
#include "engine/stage/touch/tap.h"
#include "framework/screens/popup_system.h"
#include "framework/screens/scene_loading_system.h"
#include "game/board/view/board_controller.h"
#include "game/duel/booster_manager.h"
#include "game/duel/game_manager.h"
#include "game/shell/signals/scene_signals.h"

namespace Glintara {

using namespace Core::Match3;
using Data::BoosterManager;
using Data::GameManager;
using Engine::Object;
using Qtr::Popups::PopupSystem;
using Qtr::Systems::SceneLoading::SceneLoadingSystem;

namespace {

/// The pause between two actions, as a human player would make it.
constexpr Engine::Seconds TimeToThink{0.5};

// Null means either that nothing is at this path or that it is hidden, so callers can use this as
// a test for what is on screen.
const Object* Find(const Object& view, std::string_view path) {
  const Object* found = view.Child(path);
  return found && found->IsShown() ? found : nullptr;
}

/// Taps the first of these objects that can be seen.
void Tap(const Object& view, std::initializer_list<std::string_view> paths) {
  // The order is the priority. When none is shown, nothing is tapped, and the next try comes after
  // the usual pause.
  for (const std::string_view path : paths) {
    if (const Object* found = Find(view, path)) return Engine::Tap(*found);
  }
}

/// Drags from one tile towards another, and as far again: on small screens, a short way counts as a
/// tap. With the same tile twice, this is a tap.
void Swipe(const Object& table, int from, int to) {
  const auto& grid = table.Child("Board")->Get<Views::Game::BoardAnimationController>()->Grid();
  const Engine::Vector2 start = grid.GetPositionByIndex(from);
  // With tiles at x 10 and 60, the finger goes from 10 to 110. With equal tiles the difference is
  // zero, and it stays where it is.
  Engine::Swipe(start, start + (grid.GetPositionByIndex(to) - start) * 2);
}

}  // namespace

AutoPlay::AutoPlay(Engine::FrameLoop& loop)
    : _acting(loop.On(Engine::FramePhase::EndOfFrame, [this] { Act(); })) {}

void AutoPlay::Act() {
  const Engine::Seconds now = Engine::Clock::Current().RealTime();
  const auto& scenes = SceneLoadingSystem::Current();
  if (now < _next_act || scenes.IsTransitioning()) return;
  // Set before anything is chosen, so that a try that finds nothing to tap also waits.
  _next_act = now + TimeToThink;
  if (const auto popup = PopupSystem::Current().CurrentPopup()) {
    return Tap(popup->Owner(),
               {"Play", "Accept", "Claim", "Enter", "Continue", "Next", "Tap", "Action", "Close"});
  }
  Choose(Engine::Stage::Current().ActiveScene(), scenes.CurrentSceneName());
  // Written after Choose, which needs the scene of the action before. A popup returns earlier and
  // leaves it alone, so a change of scene behind a popup is still noticed later.
  _scene = scenes.CurrentSceneName();
}

void AutoPlay::Choose(const Object& scene, const std::string& name) {
  if (name == Scenes::Game) {
    // Coming here straight from the end of a duel means that the rematch was taken, so the next
    // end taps Exit. Any scene other than these two renews the wish.
    if (_scene == Scenes::GameEnd) _wants_rematch = false;
    if (GameManager::Current().HasBoard()) PlayDuel(scene);
  } else if (name == Scenes::GameEnd) {
    _wants_rematch ? Tap(scene, {"Rematch/Button", "Start", "Exit"}) : Tap(scene, {"Exit"});
  } else {
    _wants_rematch = true;
    Tap(scene, {"Play"});
  }
}

void AutoPlay::PlayDuel(const Object& table) {
  const auto& match = GameManager::Current();
  if (match.IsScripted()) return FollowLesson(table);
  const auto* board = table.Child("Board")->Get<Views::Game::BoardAnimationController>();
  if (!match.IsMyTurn() || match.IsGameOver() || !board->IsReady()) return;
  const auto& boosters = BoosterManager::Current().Mine;
  if (Find(table, "Brief")) {
    constexpr int AimedTile = 27;
    // Both ends are the same tile, so this aims with a tap.
    Swipe(table, AimedTile, AimedTile);
  } else if (match.Data().IsAttackTurnStarted) {
    boosters.CanUse(boosters.Selected().Attack) ? Tap(table, {"You/Attack"}) : Tap(table, {"Skip"});
  } else if (boosters.CanUse(boosters.Selected().Score)) {
    Tap(table, {"You/ScoreBooster"});
  } else if (match.Data().IsTurnStarted) {
    Move(table);
  }
}

/// Makes the one move, or taps the one button, that the lesson waits for.
void AutoPlay::FollowLesson(const Object& table) {
  if (!Find(table, "Lesson")) return;
  const TileSet tiles = table.Child("Board")->Get<Views::Game::BoardController>()->AllowedTiles();
  if (!tiles.IsEmpty()) {
    // Two allowed tiles are a swipe: 12 and 20 give 12 to 20. With any other number both ends are
    // the highest, so a single tile 12 is tapped.
    return Swipe(table, tiles.Count() == 2 ? tiles.Lowest() : tiles.Highest(), tiles.Highest());
  }
  const auto& boosters = BoosterManager::Current().Mine;
  const bool can_attack = GameManager::Current().Data().IsAttackTurnStarted &&
                          boosters.CanUse(boosters.Selected().Attack);
  Tap(table, {"TapToContinue", can_attack ? "You/Attack" : "You/ScoreBooster"});
}

/// Makes the most attractive of all valid moves.
void AutoPlay::Move(const Object& table) {
  const auto& moves = _moves.FindValidMoves(GameManager::Current().Board());
  if (moves.empty()) return;
  // Needs at least one move, hence the return above. Among equal priorities the first one found
  // wins.
  const auto& best = *std::ranges::max_element(moves, {}, &PossibleValidMove::Priority);
  Swipe(table, best.TargetTile, best.EndTile());
}

}  // namespace Glintara
