#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/tweens/tween.h"

namespace Glintara {

using namespace Engine;

namespace {

/// Turns its object at an even speed: `period="40"` is slow enough for rays of light.
class Spin final : public Component {
 protected:
  void Bind(Fields& fields) override { fields.Value("period", _period); }

  void OnEnable() override {
    UntilDisabled() +=
        Tween::RotateBy(Owner(), -360, _period).SetEase(Ease::Linear).SetLoops(Tween::Endless);
  }

 private:
  Seconds _period{1.2};
};

const LayoutTag<Spin> Tag("Spin");

}  // namespace

}  // namespace Glintara
