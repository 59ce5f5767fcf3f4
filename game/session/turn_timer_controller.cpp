/*
 * Shows the time left in a turn as a bar, a glow at the bar's moving end and a number. SetTime is
 * cheap to call often: the bar and the glow follow each call, while the number is set only when
 * the whole second changes.
 */
#include "game/session/turn_timer_controller.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "engine/stage/objects/layout_tag.h"

namespace Glintara::Views::Game {

using namespace Engine;

const LayoutTag<TurnTimerController> Tag("TurnTimerController");

void TurnTimerController::SetTime(bool is_my_turn, bool is_attack_turn, Seconds left, Seconds of) {
  // A time left beyond the full time shows as a full bar, and one below 0 as an empty bar.
  const Seconds shown = std::clamp(left, Seconds{0}, of);
  const float part = of > Seconds{0} ? static_cast<float>(shown / of) : 0;
  _fill->SetFillAmount(part);
  MoveGlow(part, is_my_turn);
  _fill->SetEnabled(shown > Seconds{0});
  const int seconds = static_cast<int>(std::ceil(shown.count()));
  if (std::exchange(_shown_seconds, seconds) != seconds) {
    _seconds->SetText(std::to_string(seconds));
  }

  const char* const turn = is_attack_turn ? "attack" : is_my_turn ? "you" : "rival";
  if (std::exchange(_shown_turn, turn) == turn) return;
  _fill->SetPicture(std::string("meter_fill_") + turn);
  _glow->SetColor(Color::FromHex(is_attack_turn ? 0xFF5A6A : is_my_turn ? 0x2FE0CC : 0xC07BFF));
  _fill->SetFillFrom(is_my_turn ? Image::Side::Left : Image::Side::Right);
  const bool is_attacked = is_attack_turn && !is_my_turn;
  _label->SetKey(std::string("Game/turn_") + (is_attacked ? "rival_attack" : turn));
}

void TurnTimerController::MoveGlow(float part, bool is_my_turn) {
  constexpr float Width = 556;
  // Measured from the middle of the bar: with 75 percent left, the end lies 556 * 0.25 = 139 away.
  // The sign flips on the rival's turn, because that bar fills from the other side.
  const float from_middle = Width * (part - 0.5f);
  _glow->Owner().SetActive(0.01f < part && part < 0.99f);
  _glow->Owner().SetAnchoredPosition({is_my_turn ? from_middle : -from_middle, 0});
}

}  // namespace Glintara::Views::Game
