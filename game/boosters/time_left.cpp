/*
 * Counts down to a moment in real time, which Run sets and OnUpdate compares with the clock.
 */
#include "game/boosters/time_left.h"

#include <algorithm>

#include "core/text/text.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/tweens/tween.h"

namespace Glintara::Views {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<TimeLeft> Tag("TimeLeft");

void TimeLeft::Run(Seconds end) {
  _end = end;
  // The new end is already stored here, so a visible clock goes on with it and doesn't pop up a
  // second time.
  if (Owner().IsActive() || end <= Clock::Current().RealTime()) return;
  Owner().SetActive(true);
  Owner().SetScale(0);
  Tween::Scale(Owner(), 1, 0.25s).SetEase(Ease::OutBack);
}

void TimeLeft::OnUpdate() {
  const Seconds left = std::max(_end - Clock::Current().RealTime(), Seconds(0));
  // The cast drops fractions: 4.9 seconds left show as 04.
  _seconds->SetText(Qorvel::Core::Format("{0:00}", static_cast<int>(left.count())));
}

}  // namespace Glintara::Views
