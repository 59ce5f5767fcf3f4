#include "game/shell/title_plaque.h"

#include <algorithm>

#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"

namespace Glintara {

using namespace Engine;

const LayoutTag<TitlePlaque> Tag("TitlePlaque");

namespace {

constexpr float Room = 190;  // beside the text
constexpr float MinWidth = 440;
constexpr float MaxWidth = 740;

}  // namespace

void TitlePlaque::OnCreate() {
  for (Object* child : Owner().Children()) _title = child->Get<Text>();
}

void TitlePlaque::OnLayout() {
  if (!_title) return;
  const float width = std::clamp(_title->Width() + Room, MinWidth, MaxWidth);
  Owner().SetSize({width, Owner().Size().y});
}

}  // namespace Glintara
