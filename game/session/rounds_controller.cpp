#include "game/session/rounds_controller.h"

#include <string>
#include <utility>

#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"

namespace Glintara::Views::Game {

using namespace Engine;

const LayoutTag<RoundsController> Tag("RoundsController");

void RoundsController::Bind(Fields& fields) {
  fields.Child("Row", _row);
  fields.Child("TieBreaker", _tie_breaker);
  fields.Child("Round", _round);
}

void RoundsController::Show(int current, int total) {
  if (std::exchange(_shown, current) == current) return;
  _tie_breaker->SetActive(current >= total);
  _row->SetActive(current < total);
  for (int round = 0; round < total; ++round) {
    const bool is_made = round < static_cast<int>(_row->Children().size());
    Object& sign =
        is_made ? *_row->Children()[static_cast<std::size_t>(round)] : _round.Make(*_row);
    sign.Get<Image>()->SetPicture(round < current    ? "round_done"
                                  : round == current ? "round_now"
                                                     : "round_next");
    sign.Child("Number")->Get<Text>()->SetText(round == current ? std::to_string(round + 1) : "");
  }
}

}  // namespace Glintara::Views::Game
