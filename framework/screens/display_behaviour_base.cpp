/*
 * Lets a layout tune an animation through attributes that begin with its moment, so showing and
 * hiding keep separate values.
 */
#include "framework/screens/display_behaviour_base.h"

#include "engine/stage/objects/fields.h"

namespace Qtr::Popups::Behaviours {

void DisplayBehaviourBase::Bind(Engine::Fields& fields) {
  fields.Value(_moment + "-duration", _info.Duration);
  fields.Value(_moment + "-from", _info.StartValue);
  fields.Value(_moment + "-ease", _info.Easing);
}

}  // namespace Qtr::Popups::Behaviours
