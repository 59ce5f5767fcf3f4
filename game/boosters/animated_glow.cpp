#include <cmath>

#include "engine/runtime/random.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/tweens/tween.h"

namespace Glintara::Views::Boosters {

using namespace Engine;

namespace {

/// Lets a light swell and shrink, each one in a time of its own: `<Image with="AnimatedGlow"/>`.
class AnimatedGlow final : public Component {
 protected:
  void OnEnable() override {
    Owner().SetScale(Between(0.85f, 0.95f));
    UntilDisabled() += Tween::Scale(Owner(), Between(1.05f, 1.2f), Seconds(Between(1, 1.8f)))
                           .SetEase(Ease::InOutSine)
                           .SetLoops(Tween::Endless, Loop::ThereAndBack);
  }

 private:
  static float Between(float from, float to) {
    return std::lerp(from, to, static_cast<float>(Random::ForLooks().Unit()));
  }
};

const LayoutTag<AnimatedGlow> Tag("AnimatedGlow");

}  // namespace

}  // namespace Glintara::Views::Boosters
