#pragma once

#include <array>
#include <functional>
#include <optional>
#include <span>

#include "engine/runtime/listeners.h"
#include "engine/runtime/task.h"
#include "engine/stage/graphics/clip.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/tweens/tween.h"
#include "game/board/view/board_effects.h"
#include "game/board/view/grid_builder.h"
#include "game/board/view/items_factory.h"
#include "game/board/view/items_registry.h"
#include "game/board/view/obstacles_controller.h"
#include "game/match3/moves/board_command.h"
#include "game/match3/moves/booster_type_fwd.h"
#include "game/match3/tiles/board.h"

namespace Glintara::Views::Game {

enum class BoardAnimation {
  ValidSwipe,
  InvalidSwipe,
  Match,
  Merge,
  Blast,
  Shuffle,
  Bomb,
  Rocket,
  Propeller,
  SuperStone,
  // Players only feel these.
  Impact,
  HeavyImpact,
  // Players only hear these. Most attacks fly to the board and come down on it; mines fly in a
  // bundle that splits on the way.
  AttackFlight,
  MineSplit,
  AttackLanding,
  IvyGrowth,
  /// A shield turns an attack away.
  Block,
  /// The rival's score booster comes. The player's own was heard when they tapped it.
  RivalBooster,
};

/// The board that players see. While a play is shown, it changes stone by stone: the match has it
/// already.
class BoardAnimationController final : public Engine::Component {
 public:
  /// How long an item falls through one tile.
  static constexpr Engine::Seconds MoveDuration{0.043};
  /// How long a swap takes when the rival makes it. The player's own swaps take half of it.
  static constexpr Engine::Seconds SwipeDuration{0.35};

  void Show(const Core::Match3::Board& board);

  /// What can be seen at this moment.
  const Core::Match3::Board& Model() const { return *_model; }
  const GridBuilder& Grid() const { return *_grid; }
  ItemsFactory& Factory() { return *_factory; }
  ItemsRegistry& Registry() { return _registry.value(); }
  BoardEffects& Effects() { return *_effects; }

  // Whatever has to end before the match goes on raises the lock meanwhile.
  void IncreaseAnimationLock() { ++_animation_lock; }
  void DecreaseAnimationLock();
  bool IsAnimating() const { return _animation_lock > 0; }
  /// Nothing moves, and no mine holds the board.
  bool IsReady() const { return !IsAnimating() && !_model->AnyTilesLocked(); }

  /// Whether the moves that follow are the player's own or the rival's.
  void SetMyTurn(bool is_my_turn) { _is_my_turn = is_my_turn; }
  bool IsMyTurn() const { return _is_my_turn; }

  /// The icons of a player's boosters on the screen. Boosters fly to the board from there.
  struct BoosterIcons {
    Engine::Ref<const Engine::Object> Attack;
    Engine::Ref<const Engine::Object> Score;
  };
  void SetBoosterIcons(const BoosterIcons& mine, const BoosterIcons& rival) {
    _booster_icons = {rival, mine};
  }
  /// Where the booster of the player on turn flies from.
  Engine::Vector2 PlaceOfBooster(Core::Match3::EBoosterType booster) const;

  Engine::Task<> PlayValidSwipeAnimation(int start_tile, int end_tile);
  Engine::Task<> PlayInvalidSwipeAnimation(int start_tile, int end_tile);
  Engine::Task<> PlayMatchAnimation(Core::Match3::MatchResult match);
  Engine::Task<> PlayMergeAnimation(Core::Match3::MatchResult merge);
  /// Spawns and shifts that follow each other in a log.
  Engine::Task<> PlayFallAnimation(std::span<const Core::Match3::BoardCommand> falls);
  Engine::Task<> PlayShuffleAnimation(Core::Match3::ShuffleCommand shuffle);

  /// A blast hits one tile. Ice and ivy save what they cover. A power-up stays where it is, and
  /// `reach` is told of it.
  void TryToBlast(int tile, const std::function<void(int tile)>& reach);
  /// Removes a power-up that goes off, and the obstacle on its tile. Returns which power-up it was.
  Core::Match3::EItemType TakeOff(int tile);
  /// Like `RemoveObstacle`, but a mine also says that the move earns nothing, and nobody can move
  /// for as long.
  Core::Match3::EObstacleType HitObstacle(int tile);
  /// The obstacle on the tile breaks. Returns which one that was.
  Core::Match3::EObstacleType RemoveObstacle(int tile);
  /// Replaces the obstacle on the tile, if there is one.
  void PutObstacle(Core::Match3::EObstacleType obstacle, int tile);
  /// A new item on an empty tile, on the screen and in the model.
  Item& AddItem(Core::Match3::EItemType item_type, int tile);

  /// For this long, nobody can move.
  void LockTileForSeconds(Engine::Seconds duration);
  /// All stones nod, one after the other.
  void PlayWave();
  /// The match is over: stone after stone turns once more, and goes blue.
  Engine::Task<> PlayFarewell();
  /// `strength` is in units of the world.
  void ShakeItems(float strength, Engine::Seconds duration);
  /// Shakes the view of the board. `strength` is in units of the pictures.
  void Shake(float strength, Engine::Seconds duration);

  // What animations wait for. Both are cancelled when the screen is left, so that whatever follows
  // a wait finds everything in its place.
  Engine::Task<> Pause(Engine::Seconds duration);
  Engine::Task<> EndOf(Engine::Tween tween);

  // Tells those who play sounds and vibrations.
  void Announce(BoardAnimation animation) { _animation_started.Call(animation); }
  void AnnounceAfter(Engine::Seconds time, BoardAnimation animation);
  Engine::Handle OnAnimationStarted(std::function<void(BoardAnimation)> listener) {
    return _animation_started.Add(std::move(listener));
  }
  /// Sets the tiles whose stones count. Stones that break on other tiles earn nothing.
  void SetEarning(Core::Match3::TileSet tiles) { _earning = tiles; }
  /// The listener hears of each stone that has gone and counts: for points, and for the meter of
  /// its color.
  Engine::Handle OnStoneCollected(
      std::function<void(Engine::Vector2, Core::Match3::EItemType)> listener) {
    return _stone_collected.Add(std::move(listener));
  }

 protected:
  void Bind(Engine::Fields& fields) override;
  void OnUpdate() override;
  void OnLateUpdate() override;

 private:
  Engine::Seconds SwipeTime() const { return _is_my_turn ? SwipeDuration / 2 : SwipeDuration; }
  void ShowOpponentHand(Engine::Vector2 from, Engine::Vector2 to);
  /// Shows large words over the board.
  void ShowWords(Engine::Object& words, Engine::Seconds duration);
  void Break(Item& stone);
  void Collect(const Item& stone);

  std::optional<Core::Match3::Board> _model;
  std::optional<ItemsRegistry> _registry;
  int _animation_lock = 0;
  Engine::Seconds _rest{0};  // how long nothing has moved
  bool _is_my_turn = true;
  Core::Match3::TileSet _earning =
      Core::Match3::TileSet::FirstTiles(Core::Match3::MatchGrid.TileCount());
  std::array<BoosterIcons, 2> _booster_icons;  // the rival's, then the player's

  Engine::Ref<GridBuilder> _grid = Child("Tiles");
  Engine::Ref<ItemsFactory> _factory = Child("Items");
  Engine::Ref<Engine::Clip> _upper_edge = Child("Items");
  Engine::Ref<ObstaclesController> _obstacles = Child("Obstacles");
  Engine::Ref<BoardEffects> _effects = Child("Effects");
  Engine::Ref<Engine::Object> _eye = Child("Eye");  // the camera of the board, which is shaken
  Engine::Ref<Engine::Object> _frame = Child("Frame");
  Engine::Ref<Engine::Object> _opponent_hand = Child("OpponentHand");
  Engine::Ref<Engine::Object> _shuffle_text = Child("Texts/Shuffle");
  Engine::Ref<Engine::Object> _mine_text = Child("Texts/Mine");

  Engine::Listeners<BoardAnimation> _animation_started;
  Engine::Listeners<Engine::Vector2, Core::Match3::EItemType> _stone_collected;
};

}  // namespace Glintara::Views::Game
