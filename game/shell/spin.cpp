#include "game/shell/spin.h"

#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/tweens/tween.h"

namespace Glintara {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<Spin> Tag("Spin");

void Spin::OnEnable() {
  UntilDisabled() +=
      Tween::RotateBy(Owner(), -360, 1.2s).SetEase(Ease::Linear).SetLoops(Tween::Endless);
}

}  // namespace Glintara
