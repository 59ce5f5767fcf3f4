/*
 * Takes a popup from hidden through its show animation to touchable, and through its hide
 * animation to destroyed. Both animations run through Play, where a new one stops the old, so
 * closing can cut the opening short. _is_closing is set once and never cleared; it keeps whatever
 * resumes late from making the popup touchable again.
 */
#include "framework/screens/popup_base.h"

#include <utility>

#include "engine/runtime/waits.h"
#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/objects/object.h"

namespace Qtr::Popups {

using namespace Engine;

namespace {

template <class Behaviour>
Behaviour* BehaviourOf(const Object& popup) {
  // An animation on the popup itself wins over those of its children. Of these, the first one
  // found counts, and deeper objects aren't searched.
  if (auto* of_all = popup.Get<Behaviour>()) return of_all;
  for (const Object* part : popup.Children()) {
    if (auto* of_part = part->Get<Behaviour>()) return of_part;
  }
  return nullptr;
}

}  // namespace

Task<> PopupBase::Show() {
  SetTouchable(false);
  Owner().SetActive(true);
  co_await Play(BehaviourOf<Behaviours::ShowBehaviour>(Owner()));
  if (_is_closing) co_return;
  _shown.Call(*this);
  // A listener may have dismissed the popup just now.
  _is_visible = !_is_closing;
  SetTouchable(_is_visible);
}

Task<> PopupBase::Dismiss() {
  if (!std::exchange(_is_closing, true)) Hide();
  return Closed();
}

Task<> PopupBase::RestUntilDone(Task<> task) {
  SetTouchable(false);
  co_await task.Ended();
  if (!_is_closing) SetTouchable(true);
}

Task<> PopupBase::Closed() const {
  return Until([popup = Ref(this)] { return !popup; });
}

Task<> PopupBase::CloseWith(std::stop_token end) {
  if (!end.stop_requested()) co_await Until([end] { return end.stop_requested(); });
  Dismiss();
}

Task<> PopupBase::Hide() {
  SetTouchable(false);
  _closing.Call(*this);
  // A popup that is still waiting in the queue isn't active and goes without an animation.
  if (Owner().IsActive()) co_await Play(BehaviourOf<Behaviours::HideBehaviour>(Owner()));
  _is_visible = false;
  _dismissed.Call(*this);
  Owner().Destroy();
}

void PopupBase::SetTouchable(bool is_touchable) {
  auto* touches = Owner().Get<CanvasGroup>();
  if (!touches) touches = &Owner().Add<CanvasGroup>();
  touches->SetTouchable(is_touchable);
}

Task<> PopupBase::Play(Behaviours::DisplayBehaviourBase* animation) {
  _motion.Kill();
  if (!animation) co_return;
  _motion = animation->Run();
  co_await _motion;
}

}  // namespace Qtr::Popups
