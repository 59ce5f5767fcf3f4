#include "framework/screens/popup_base.h"

#include <utility>

#include "engine/runtime/waits.h"
#include "engine/stage/objects/object.h"
#include "framework/screens/display_behaviour_base.h"

namespace Qtr::Popups {

using namespace Engine;

Task<> PopupBase::Show() {
  Owner().SetActive(true);
  co_await Play(Owner().Get<Behaviours::ShowBehaviour>());
  if (!IsAlive() || _is_closing) co_return;
  _shown.SafeInvoke(*this);
  _is_visible = !_is_closing;
}

Task<> PopupBase::Dismiss() {
  if (!std::exchange(_is_closing, true)) Hide();
  return Closed();
}

Task<> PopupBase::Closed() const {
  return Until([popup = Ref(this)] { return !popup; });
}

Task<> PopupBase::Hide() {
  _closing.SafeInvoke(*this);
  if (Owner().IsActive()) co_await Play(Owner().Get<Behaviours::HideBehaviour>());
  if (!IsAlive()) co_return;
  _is_visible = false;
  _dismissed.SafeInvoke(*this);
  Owner().Destroy();
}

Task<> PopupBase::Play(Behaviours::DisplayBehaviourBase* animation) {
  _motion.Kill();
  if (!animation) co_return;
  _motion = animation->Run();
  co_await _motion;
}

}  // namespace Qtr::Popups
