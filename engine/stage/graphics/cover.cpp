#include "engine/stage/graphics/cover.h"

#include <algorithm>

#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"

namespace Engine {

const LayoutTag<Cover> Tag("Cover");

void Cover::OnCreate() {
  _proportions = Owner().Size();
}

void Cover::OnLayout() {
  const Vector2 needed = Owner().Parent()->Size() / _proportions;
  Owner().SetSize(_proportions * std::max(needed.x, needed.y));
}

}  // namespace Engine
