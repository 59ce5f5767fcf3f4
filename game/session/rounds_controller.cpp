/*
 * Shows a match's progress as one sign per round, and swaps the row for a single tie-break sign
 * once the regular rounds are used up. Show makes and fills the signs and remembers the round in
 * _shown. Enter animates only signs that are already in the row, and Current uses _shown as an
 * index, so both rely on an earlier Show.
 */
#include "game/session/rounds_controller.h"

#include <string>
#include <utility>

#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/row.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tween.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<RoundsController> Tag("RoundsController");

void RoundsController::Show(int current, int total) {
  if (std::exchange(_shown, current) == current) return;
  _tie_breaker->SetActive(current >= total);
  _row->SetActive(current < total);
  const float spacing = _row->Get<Row>()->Spacing();
  // A row of n signs has n - 1 gaps, so one gap is added before the division and taken off after
  // it: 1000 wide, spacing 10 and 5 rounds give 1010 / 5 - 10 = 192.
  const float width = (Owner().Size().x + spacing) / static_cast<float>(total) - spacing;
  for (int round = 0; round < total; ++round) {
    const bool is_made = round < static_cast<int>(_row->Children().size());
    Object& sign =
        is_made ? *_row->Children()[static_cast<std::size_t>(round)] : _round.Make(*_row);
    sign.SetSize({width, sign.Size().y});
    sign.Get<Image>()->SetPicture(round < current    ? "round_done"
                                  : round == current ? "round_now"
                                                     : "round_next");
    sign.Child("Number")->Get<Text>()->SetText(round == current ? std::to_string(round + 1) : "");
  }
}

void RoundsController::Enter(Seconds delay) {
  for (Object* sign : _row->Children()) {
    sign->SetScale(0);
    Tween::Scale(*sign, 1, 0.3s).SetEase(Ease::OutBack).SetDelay(delay);
    delay += 0.06s;
  }
}

const Object& RoundsController::Current() const {
  const auto& signs = _row->Children();
  // Before the first Show, -1 becomes a huge index here, so the tie-break sign is returned, as for
  // a round past the last.
  const auto current = static_cast<std::size_t>(_shown);
  return current < signs.size() ? *signs[current] : *_tie_breaker;
}

}  // namespace Glintara::Views::Game
