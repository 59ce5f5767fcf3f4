/*
 * Fills the Fill image to the top over four seconds once the component starts, slowly at both
 * ends; no real progress feeds it.
 */
#include "game/lobby/login_meter.h"

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tween.h"

namespace Glintara {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<LoginMeter> Tag("LoginMeter");

void LoginMeter::Bind(Fields& fields) {
  fields.Child("Fill", _fill);
}

void LoginMeter::OnStart() {
  Tween::Fill(*_fill, 1, 4s).SetEase(Ease::InOutSine);
}

}  // namespace Glintara
