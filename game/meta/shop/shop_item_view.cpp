/*
 * Fills one card of the shop from a product: picture, title, price and, for a bundle, its parts.
 */
#include "game/meta/shop/shop_item_view.h"

#include <algorithm>
#include <cmath>

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"

namespace Glintara::Views::Shop {

using namespace Engine;

const LayoutTag<ShopItemView> Tag("ShopItemView");

void ShopItemView::Bind(Fields& fields) {
  fields.OptionalChild("Contents", _contents);
  // A part's template is looked up only on cards with a place for parts, so an item with Contents
  // needs such a card.
  if (_contents) fields.Child("Content", _content);
}

void ShopItemView::Show(const ShopItem& item) {
  _item = item.Item;
  _picture->SetPicture(item.Picture);
  _title->SetText(item.Title);
  // Makes the title as narrow as its text, so that the things beside it come near.
  Object& title = _title->Owner();
  // A text 80.2 wide gets 82, but never more than the title had before.
  title.SetSize({std::min(std::ceil(_title->Width()) + 1, title.Size().x), title.Size().y});
  _price->SetText(_item.DisplayPrice);
  // Parts are only added, so a second call would show them twice.
  for (const ShopItem::Content& content : item.Contents) {
    Object& shown = _content.Make(*_contents);
    shown.Child("Icon")->Get<Image>()->SetPicture(content.Picture);
    shown.Child("Count")->Get<Text>()->SetText(content.Count);
  }
}

}  // namespace Glintara::Views::Shop
