/*
 * Animates the horizontal scale of an image for a scene change. Bind has to run first: it supplies
 * the image that Show and Hide dereference.
 */
#include "framework/horizontal_scale_transition.h"

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"

namespace Qtr::Systems::SceneLoading::Transitions {

using namespace Engine;

namespace {

const LayoutTag<HorizontalScaleTransition> Tag("HorizontalScaleTransition");

}  // namespace

void HorizontalScaleTransition::Bind(Fields& fields) {
  fields.Child("Image", _image);
  fields.Value("in-duration", _in_duration);
  fields.Value("in-ease", _in_ease);
  fields.Value("out-duration", _out_duration);
  fields.Value("out-ease", _out_ease);
}

Tween HorizontalScaleTransition::Show() {
  return Tween::Scale(*_image, 1, _in_duration).SetEase(_in_ease);
}

Tween HorizontalScaleTransition::Hide() {
  // The height stays at 1, so that the image closes sideways instead of shrinking to a point.
  return Tween::Scale(*_image, {0, 1}, _out_duration).SetEase(_out_ease);
}

}  // namespace Qtr::Systems::SceneLoading::Transitions
