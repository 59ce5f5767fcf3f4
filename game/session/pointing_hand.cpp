/*
 * Repeats a gesture until the hand is hidden or gets another one. Both gestures start from
 * `Appear` and keep their loop in `_motion`, where a new one replaces the last.
 */
#include "game/session/pointing_hand.h"

#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tween.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<PointingHand> Tag("PointingHand");

void PointingHand::Tap(Vector2 place) {
  Appear(place);
  _motion = Sequence()
                .Append(Tween::Scale(Owner(), 0.88f, 0.3s).SetLoops(2, Loop::ThereAndBack))
                .Wait(0.4s)
                .SetLoops(Tween::Endless);
}

void PointingHand::Slide(Vector2 from, Vector2 to) {
  Appear(from);
  _motion = Sequence()
                .Append(Tween::Move(Owner(), to, 0.6s).SetEase(Ease::InOutSine))
                .Wait(0.4s)
                .SetLoops(Tween::Endless);
}

void PointingHand::Appear(Vector2 place) {
  Owner().SetActive(true);
  Owner().SetPosition(place);
  // A tap that was broken off can have left the hand smaller.
  Owner().SetScale(1);
}

}  // namespace Glintara::Views::Game
