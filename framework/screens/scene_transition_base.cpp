/*
 * Lets a layout set the duration and easing of covering and uncovering; fields it leaves out keep
 * the defaults of the members.
 */
#include "framework/screens/scene_transition_base.h"

#include "engine/stage/objects/fields.h"

namespace Qtr::Systems::SceneLoading::Transitions {

void SceneTransitionBase::Bind(Engine::Fields& fields) {
  fields.Value("in-duration", _in_duration);
  fields.Value("in-ease", _in_ease);
  fields.Value("out-duration", _out_duration);
  fields.Value("out-ease", _out_ease);
}

}  // namespace Qtr::Systems::SceneLoading::Transitions
