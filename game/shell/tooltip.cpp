/*
 * Grows a bubble, holds it and shrinks it away. The owner's active flag marks a running showing:
 * Show sets it, and the end of the sequence clears it.
 */
#include "game/shell/tooltip.h"

#include <utility>

#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/tweens/tween.h"

namespace Glintara::UI {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<Tooltip> Tag("Tooltip");

void Tooltip::Show(std::string text) {
  // Before SetText, or a refused call would still change the words on screen.
  if (Owner().IsActive()) return;
  _text->SetText(std::move(text));
  Show();
}

void Tooltip::Show() {
  if (Owner().IsActive()) return;
  Owner().SetActive(true);
  Owner().SetScale(0);
  Sequence()
      .Append(Tween::Scale(Owner(), 1, 0.36s).SetEase(Ease::OutBack))
      .Wait(2.1s)
      .Append(Tween::Scale(Owner(), 0, 0.36s).SetEase(Ease::InBack))
      .Call([this] { Owner().SetActive(false); })
      .LinkTo(*this);
}

}  // namespace Glintara::UI
