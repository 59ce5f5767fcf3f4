/*
 * Shows a count of batteries and makes growth visible. Show compares the new count with the last
 * one: the first count and any smaller one appear at once, while a larger one goes through
 * CountUp, which sets the number step by step and lets a "+" number fly off at each.
 */
#include "game/lobby/league/battery_count.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/text/text.h"
#include "engine/runtime/random.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tween.h"
#include "framework/display/text_utils.h"

namespace Glintara::Views::League {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<BatteryCount> Tag("BatteryCount");

void BatteryCount::Show(std::int64_t count) {
  if (_shown == count) return;
  // The last target, even if the counting hasn't reached it yet. The first count is compared with
  // itself and so isn't counted up.
  const std::int64_t before = _shown.value_or(count);
  _shown = count;
  if (count > before) {
    CountUp(before, count);
  } else {
    // Otherwise the steps still to come would overwrite the smaller number.
    _counting.End();
    SetCount(count);
  }
}

void BatteryCount::SetCount(std::int64_t count) {
  _count->SetText([count] { return Qtr::Utils::TextUtils::FormatCount(count); });
}

void BatteryCount::CountUp(std::int64_t from, std::int64_t to) {
  constexpr std::int64_t MostSteps = 10;
  const std::int64_t steps = std::min(to - from, MostSteps);
  const Sequence counting;
  for (std::int64_t step = 1, last = from; step <= steps; ++step) {
    // Multiplying before dividing spreads the remainder and ends exactly at `to`: from 0 to 25 the
    // steps are 2, 5, 7, 10 and so on up to 25.
    const std::int64_t next = from + (to - from) * step / steps;
    counting
        .Call([this, next, gain = next - last] {
          SetCount(next);
          ShowGain(gain);
        })
        .Wait(1s / static_cast<double>(steps));
    last = next;
  }
  _counting = counting.LinkTo(*this);
}

// Steps can follow each other after 0.1s while each number lives for 0.7s, so a random direction
// keeps them from covering one another.
void BatteryCount::ShowGain(std::int64_t gain) {
  constexpr float Spread = 40;
  const auto direction = static_cast<float>(Random::ForLooks().Unit() * 2 * std::numbers::pi);
  Object& number = _gain.Make(Owner());
  Text& text = *number.Get<Text>();
  text.SetText(Qorvel::Core::Format("+{0}", gain));
  const Vector2 place =
      number.AnchoredPosition() + Vector2{std::cos(direction), std::sin(direction)} * Spread;
  number.SetAnchoredPosition(place);
  Sequence()
      .Append(Tween::MoveAnchored(number, place + Vector2{0, 90}, 0.7s))
      .Join(Tween::Fade(text, 0, 0.7s))
      .Call([&number] { number.Destroy(); })
      .LinkTo(number);
}

}  // namespace Glintara::Views::League
