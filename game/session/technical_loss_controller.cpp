/*
 * Counts down with a shrinking bar and a text in whole seconds, while its object fades in or out.
 * Show runs a linear tween from 1 to 0, and each step sets the bar and hands the time left to
 * ShowTime. Hide lets go of the countdown at once, but switches the object off only when the fade
 * is complete.
 */
#include "game/session/technical_loss_controller.h"

#include <cmath>
#include <utility>

#include "core/text/text.h"
#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/storage/texts.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<TechnicalLossController> Tag("TechnicalLossController");

void TechnicalLossController::Show(Seconds time) {
  Owner().SetActive(true);
  _fading = Tween::Fade(*Owner().Get<CanvasGroup>(), 1, 0.2s);
  ShowTime(time);
  _countdown = Tween::Value(1, 0, time,
                            [this, time](float part) {
                              _fill->SetFillAmount(part);
                              ShowTime(time * part);
                            })
                   .SetEase(Ease::Linear)
                   .LinkTo(*this);
}

void TechnicalLossController::Hide() {
  _countdown = {};
  _fading = Tween::Fade(*Owner().Get<CanvasGroup>(), 0, 0.2s).OnComplete([this] {
    Owner().SetActive(false);
  });
}

void TechnicalLossController::ShowTime(Seconds left) {
  // Rounds up, so 2.1 seconds read as 3, and 0 appears only when no time is left.
  const int seconds = static_cast<int>(std::ceil(left.count()));
  // The tween steps far more often than the number changes, so the text is built only for a new
  // second.
  if (std::exchange(_shown_seconds, seconds) == seconds) return;
  const char* const key = seconds < 2 ? "Game/technical_win_second" : "Game/technical_win_seconds";
  _text->SetText(Qorvel::Core::Format(Texts::Current().Get(key), seconds));
}

}  // namespace Glintara::Views::Game
