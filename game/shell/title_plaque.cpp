#include <algorithm>

#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"

namespace Glintara {

using namespace Engine;

namespace {

/// The plaque of a panel's title is as wide as the text in it needs.
class TitlePlaque final : public Component {
 protected:
  void OnCreate() override {
    for (Object* child : Owner().Children()) _title = child->Get<Text>();
  }

  void OnLayout() override {
    constexpr float Room = 190;  // beside the text
    constexpr float MinWidth = 440;
    constexpr float MaxWidth = 740;
    if (!_title) return;
    const float width = std::clamp(_title->Width() + Room, MinWidth, MaxWidth);
    Owner().SetSize({width, Owner().Size().y});
  }

 private:
  Ref<Text> _title;
};

const LayoutTag<TitlePlaque> Tag("TitlePlaque");

}  // namespace

}  // namespace Glintara
