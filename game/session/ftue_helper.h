#pragma once

#include "engine/runtime/clock.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "game/board/view/grid_builder.h"
#include "game/match3/tiles/board.h"
#include "game/match3/tiles/move_finder.h"
#include "game/session/move_advice.h"
#include "game/session/pointing_hand.h"

namespace Glintara::Views::Game {

/// A hand that shows new players what they can do.
class FtueHelper final : public Engine::Component {
 public:
  /// A player who has played more matches than this doesn't see the hand.
  static constexpr int GameCountToShowHand = 2;

  // To be called in each frame in which the player could do something.

  /// The hand soon taps this booster, which is ready.
  void PointAt(const Engine::Object& button);
  /// When nothing has happened for a while, the hand taps a power-up or swaps two stones. All
  /// others are veiled meanwhile.
  void WaitForMove(const Core::Match3::Board& board, const GridBuilder& grid);

  /// To be called in all other frames.
  void Hide();

 private:
  bool HasRested(Engine::Seconds time);

  Core::Match3::MoveFinder _move_finder{Core::Match3::MatchGrid};
  Engine::Seconds _rest{0};
  Engine::Ref<PointingHand> _hand = Child("Hand");
  Engine::Ref<MoveAdvice> _advice = Child("Advice");
};

}  // namespace Glintara::Views::Game
