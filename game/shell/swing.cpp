#include "game/shell/swing.h"

#include <cmath>
#include <numbers>

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/tweens/tween.h"

namespace Glintara {

using namespace Engine;

const LayoutTag<Swing> Tag("Swing");

void Swing::Bind(Fields& fields) {
  fields.Value("angle", _angle);
  fields.Value("period", _period);
}

void Swing::OnEnable() {
  constexpr float WholeTurn = 2 * std::numbers::pi_v<float>;
  const auto set_phase = [this](float phase) { Owner().SetRotation(_angle * std::sin(phase)); };
  UntilDisabled() +=
      Tween::Value(0, WholeTurn, _period, set_phase).SetEase(Ease::Linear).SetLoops(Tween::Endless);
}

}  // namespace Glintara
