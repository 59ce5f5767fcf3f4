/*
 * Gives an item its picture and its place in the drawing order, and squashes the picture without
 * touching the scale of the item's own object. `Bind` remembers the scale that the layout gave the
 * picture, and `Flatten` starts from it each time, so squashes that follow one another don't add
 * up. `OnDisable` stops the motions first and then flattens by 0, so the item comes back in its
 * plain shape.
 */
#include "game/board/view/item.h"

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tweens.h"
#include "game/board/view/grid_builder.h"
#include "game/board/view/item_look.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<Item> Tag("Item");

void Item::Bind(Fields&) {
  _picture_scale = _picture->Owner().Scale();
}

void Item::OnEnable() {
  SetSortingOrder(0);
}

void Item::OnDisable() {
  Tweens::Kill(&Owner());
  _settling.Kill();
  Flatten(0);
}

void Item::SetItemType(Core::Match3::EItemType item_type) {
  _item_type = item_type;
  _picture->SetPicture(LookOf(item_type).Picture);
}

void Item::SetSortingOrder(int order) {
  _picture->SetSorting(Sorting{SortingLayer::Items, order});
}

void Item::Squash() {
  _settling = Tween::Value(1, 0, 0.22s, [this](float part) { Flatten(part); })
                  .SetEase(Ease::OutBack)
                  .LinkTo(*this);
}

/// Makes the item flatter. Its lower edge stays where it is.
void Item::Flatten(float part) {
  const float change = 0.08f * part;
  Object& picture = _picture->Owner();
  picture.SetScale(_picture_scale * Vector2{1 + change, 1 - change});
  // With a part of 1 the picture loses 8% of its height and sinks by 0.08 * 1.34 / 2 = 0.0536,
  // half of what a picture one cell tall loses.
  picture.SetLocalPosition({0, -change * GridBuilder::CellSize / 2});
}

}  // namespace Glintara::Views::Game
