/*
 * Emits sparks over the owner's area for as long as the component is enabled, in an endless
 * sequence that stops with it. The owner needs a Particles component beside this one.
 */
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/particles/particles.h"
#include "engine/stage/tweens/tween.h"

namespace Glintara {

using namespace Engine;
using namespace std::chrono_literals;

namespace {

/// Lets sparks open and close here and there: `<Particles with="Twinkle" pictures="fx_spark"/>`.
class Twinkle final : public Component {
 protected:
  void OnEnable() override {
    // Call comes before Wait, so the first emission needs no 0.3 s delay.
    UntilDisabled() += Sequence().Call([this] { Light(); }).Wait(0.3s).SetLoops(Tween::Endless);
  }

 private:
  void Light() {
    // Over a life of 1.6 s a spark reaches full size at 0.64 s, holds it until 0.96 s and shrinks
    // to nothing.
    static const Ease OpenAndClose = Ease::Through({{0, 0}, {0.4f, 1}, {0.6f, 1}, {1, 0}});
    Owner().Get<Particles>()->Emit(Owner(), {.picture = "fx_spark",
                                             .life = 1.6s,
                                             .size = 0,
                                             .end_size = Range{36, 84},
                                             .growth = OpenAndClose,
                                             .area = Owner().Size()});
  }
};

const LayoutTag<Twinkle> Tag("Twinkle");

}  // namespace

}  // namespace Glintara
