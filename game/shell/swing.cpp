/*
 * Turns an object to and fro along a sine for as long as it is enabled, with an angle and a period
 * that the layout may set.
 */
#include <cmath>
#include <numbers>

#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/tweens/tween.h"

namespace Glintara {

using namespace Engine;

namespace {

/// Swings its object to and fro, like a stone on a string.
class Swing final : public Component {
 protected:
  void Bind(Fields& fields) override {
    fields.Value("angle", _angle);
    fields.Value("period", _period);
  }

  void OnEnable() override {
    constexpr float WholeTurn = 2 * std::numbers::pi_v<float>;
    const auto set_phase = [this](float phase) { Owner().SetRotation(_angle * std::sin(phase)); };
    // The easing is linear because the sine already slows down at both ends, and it is 0 at either
    // end of the loop, so nothing jumps. With 5 and 3 seconds, the object is at 5 after 0.75
    // seconds and at -5 after 2.25.
    UntilDisabled() += Tween::Value(0, WholeTurn, _period, set_phase)
                           .SetEase(Ease::Linear)
                           .SetLoops(Tween::Endless);
  }

 private:
  float _angle = 5;
  Seconds _period{3};
};

const LayoutTag<Swing> Tag("Swing");

}  // namespace

}  // namespace Glintara
