#include "engine/stage/graphics/cover.h"

#include <algorithm>

#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"

namespace Engine {

namespace {

const LayoutTag<Cover> Tag("Cover");

}  // namespace

void Cover::OnCreate() {
  _proportions = Owner().Size();
}

void Cover::OnLayout() {
  const Vector2 needed = Owner().Parent()->Size() / _proportions;
  Owner().SetSize(_proportions * std::max(needed.x, needed.y));
}

}  // namespace Engine
