/*
 * Shows the time left until a moment, and hides its object once that has passed. Run updates at
 * once, so the text needn't wait for the next frame.
 */
#include "game/meta/league/countdown.h"

#include <chrono>

#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "framework/display/text_utils.h"

namespace Glintara::Views::League {

using namespace Engine;

const LayoutTag<Countdown> Tag("Countdown");

void Countdown::Run(UtcTime end) {
  _end = end;
  Owner().SetActive(true);
  OnUpdate();
}

void Countdown::OnUpdate() {
  const auto left = _end - Clock::Current().UtcNow();
  // Rounds down, so 0.4 s left shows 0, and 0.4 s too late gives -1 and hides.
  const std::int64_t seconds = std::chrono::floor<std::chrono::seconds>(left).count();
  if (seconds < 0) return Owner().SetActive(false);
  if (seconds == _shown_seconds) return;
  _shown_seconds = seconds;
  _time->SetText([seconds] { return Qtr::Utils::TextUtils::FormatTime(seconds, true); });
}

}  // namespace Glintara::Views::League
