#include "game/shell/spin.h"

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/tweens/tween.h"

namespace Glintara {

using namespace Engine;

const LayoutTag<Spin> Tag("Spin");

void Spin::Bind(Fields& fields) {
  fields.Value("period", _period);
}

void Spin::OnEnable() {
  UntilDisabled() +=
      Tween::RotateBy(Owner(), -360, _period).SetEase(Ease::Linear).SetLoops(Tween::Endless);
}

}  // namespace Glintara
