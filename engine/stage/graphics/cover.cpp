/*
 * Sizes an object from its parent and the size it was created with, so that repeated layouts do
 * not add up.
 */
#include "engine/stage/graphics/cover.h"

#include <algorithm>

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"

namespace Engine {

const LayoutTag<Cover> Tag("Cover");

void Cover::Bind(Fields& fields) {
  fields.Value("whole", _is_whole);
}

void Cover::OnCreate() {
  _proportions = Owner().Size();
}

void Cover::OnLayout() {
  const Vector2 needed = Owner().Parent()->Size() / _proportions;
  // In a parent of 1080 by 2400, 540 by 960 needs factors 2 and 2.5; covering takes 2.5.
  Owner().SetSize(_proportions *
                  (_is_whole ? std::min(needed.x, needed.y) : std::max(needed.x, needed.y)));
}

}  // namespace Engine
