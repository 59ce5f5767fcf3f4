#pragma once

#include <array>
#include <functional>
#include <optional>
#include <utility>

#include "engine/runtime/listeners.h"
#include "engine/stage/graphics/camera.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/touch_area.h"
#include "game/board/view/board_animation_controller.h"
#include "game/board/view/swipe_controller.h"
#include "game/duel/game_manager.h"
#include "game/match3/moves/board_commands_generator.h"

namespace Glintara::Views::Game {

/// Decides whether a touch counts, and resolves what it does. The board itself changes only when
/// the play is replayed.
class BoardController final : public Engine::Component {
 public:
  using PlayListener = std::function<void(const Core::Match3::PlayData&)>;

  /// Shows the board of a match, which has to outlive this.
  void Initialize(Data::GameManager& match);

  Engine::Handle OnPlayed(PlayListener listener) { return _played.Add(std::move(listener)); }
  Engine::Handle OnAllowedMoveDoneInTutorial(std::function<void()> listener) {
    return _allowed_move_done.Add(std::move(listener));
  }

  /// Whether the player can make a move.
  bool IsInteractable() const;
  /// An attack booster can be used without time or moves left.
  bool CanUseAttackBooster() const;

  /// After a play, and when a turn begins: the player can move again, if any move is left. What
  /// they did too early happens now, if the same items lie there.
  void SetTurn();
  void EndGame() { _can_move = false; }
  void SetTimeUp(bool is_time_up) { _is_time_up = is_time_up; }
  void EnableTouch() { _is_touch_enabled = true; }
  void DisableTouch() { _is_touch_enabled = false; }

  /// The next tap chooses the target of this booster.
  void EnableUseBoosterState(Core::Match3::EBoosterType booster) { _active_booster = booster; }
  void DisableUseBoosterState() { _active_booster = {}; }
  /// Uses a booster that needs no target.
  void UseBoosterDirectly(Core::Match3::EBoosterType booster);

  /// Limits what the player can do in the tutorial: two tiles allow a swipe between them, any other
  /// number a tap on one of them.
  void SetAllowedTiles(Core::Match3::TileSet tiles) { _allowed_tiles = tiles; }
  Core::Match3::TileSet AllowedTiles() const { return _allowed_tiles; }

 protected:
  void Bind(Engine::Fields& fields) override;
  void OnEnable() override;
  void OnUpdate() override;

 private:
  /// What a finger did while the last play was still shown.
  struct EarlyMove {
    Core::Match3::SwipeData Tiles;
    std::array<Core::Match3::EItemType, 2> Items;
  };

  bool IsMyTurn() const;
  bool IsMoveDue() const;
  /// Whether the player can move as soon as the last play has been shown.
  bool HasToWait() const;
  void SetEarlyMove(std::optional<EarlyMove> move);
  bool CanTap() const;
  bool IsAllowed(int tile) const { return tile >= 0 && _allowed_tiles.Contains(tile); }
  void CheckSwipe(const Engine::Touch& touch);
  std::array<Core::Match3::EItemType, 2> ItemsOf(const Core::Match3::SwipeData& tiles) const;
  /// A swipe, or a tap if it ends on the tile where it begins.
  void Do(const Core::Match3::SwipeData& move);
  void Swipe(const Core::Match3::SwipeData& swipe);
  void Tap(int tile);
  void Play(const Core::Match3::PlayData& play);

  Engine::Ref<BoardAnimationController> _animations;
  Engine::Ref<Engine::Camera> _camera = Child("Camera");
  Engine::Ref<Engine::TouchArea> _touch_area = Child("Touch");
  /// Lies around what waits for its turn.
  Engine::Ref<Engine::Object> _early_light = Child("EarlyLight");
  SwipeController _swipe_controller;
  std::optional<EarlyMove> _early_move;

  Data::GameManager* _match = nullptr;
  std::optional<Core::Match3::BoardCommandsGenerator> _moves;

  bool _can_move = false;
  bool _is_time_up = false;
  bool _is_touch_enabled = false;
  Core::Match3::EBoosterType _active_booster{};
  Core::Match3::TileSet _allowed_tiles;

  Engine::Listeners<const Core::Match3::PlayData&> _played;
  Engine::Listeners<> _allowed_move_done;
};

}  // namespace Glintara::Views::Game
