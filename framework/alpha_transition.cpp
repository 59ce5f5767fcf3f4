/*
 * Shows the transition by fading its image to full opacity and hides it by fading to none. Image
 * and durations come from the layout.
 */
#include "framework/alpha_transition.h"

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"

namespace Qtr::Systems::SceneLoading::Transitions {

using namespace Engine;

namespace {

const LayoutTag<AlphaTransition> Tag("AlphaTransition");

}  // namespace

// Must run before Show or Hide, because both dereference `_image`.
void AlphaTransition::Bind(Fields& fields) {
  fields.Child("Image", _image);
  fields.Value("in-duration", _in_duration);
  fields.Value("out-duration", _out_duration);
}

Tween AlphaTransition::Show() {
  return Tween::Fade(*_image, 1, _in_duration);
}

Tween AlphaTransition::Hide() {
  return Tween::Fade(*_image, 0, _out_duration);
}

}  // namespace Qtr::Systems::SceneLoading::Transitions
