#include "game/lobby/footer.h"

#include <algorithm>
#include <cmath>

#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"

namespace Glintara::Views::Lobby {

using namespace Engine;

const LayoutTag<Footer> Tag("Footer");

void Footer::Show(float page) {
  // In parts of the footer's width.
  constexpr float TabWidth = 0.166f;
  constexpr float HalfTab = 0.084f;
  const float width = Owner().Size().x;
  const auto place = [width](float part) { return (part - 0.5f) * width; };

  for (float index = 0; const auto& tab : _tabs) {
    // The chosen tab pushes itself half a tab to the right, and those after it a whole one.
    const float pushed = std::clamp(index - page + 1, 0.0f, 2.0f);
    const float chosen = std::max(0.0f, 1 - std::abs(index - page));
    tab->Show(place(HalfTab + index * TabWidth + pushed * HalfTab), (1 + chosen) * TabWidth * width,
              chosen);
    ++index;
  }
  for (float index = 0; const auto& separator : _separators) {
    const float chosen = std::clamp(index - page + 1, 0.0f, 1.0f);
    separator->Owner().SetAnchoredPosition({place((index + 1 + chosen) * TabWidth), 0});
    // The separators beside the chosen tab are hidden, because they would touch its frame.
    separator->SetAlpha(std::clamp(std::abs(index + 0.5f - page) - 0.5f, 0.0f, 1.0f));
    ++index;
  }
  _highlight->SetAnchoredPosition(
      {place(2 * HalfTab + page * TabWidth), _highlight->AnchoredPosition().y});
}

}  // namespace Glintara::Views::Lobby
