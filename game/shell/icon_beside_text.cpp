#include <algorithm>

#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"

namespace Glintara {

using namespace Engine;

namespace {

/// Keeps the `Icon` and the `Text` of a button together in its middle, however long the text is:
/// `<QuietButton with="IconBesideText">`.
class IconBesideText final : public Component {
 protected:
  void OnLayout() override {
    constexpr float Margin = 28;
    constexpr float Gap = 16;
    const float icon = _icon->Size().x;
    const float room = Owner().Size().x - 2 * Margin - icon - Gap;
    const float text = std::min(_text->Width() + 4, room);
    const float left = -(icon + Gap + text) / 2;
    Place(*_icon, left, icon);
    Place(_text->Owner(), left + icon + Gap, text);
  }

 private:
  static void Place(Object& object, float left, float width) {
    Placement place = object.GetPlacement();
    place.part.x = 0;
    place.units.x = width;
    place.side.x = 0.5f;
    place.anchored_position.x = left + width / 2;
    object.SetPlacement(place);
  }

  Ref<Object> _icon = Child("Icon");
  Ref<Text> _text = Child("Text");
};

const LayoutTag<IconBesideText> Tag("IconBesideText");

}  // namespace

}  // namespace Glintara
