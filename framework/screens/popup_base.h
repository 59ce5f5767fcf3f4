#pragma once

#include <functional>
#include <stop_token>

#include "engine/runtime/shared_listeners.h"
#include "engine/runtime/task.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/tweens/tween.h"
#include "framework/screens/display_behaviour_base.h"

namespace Qtr::Popups {

/// A window that lies over the game until it is closed. Derive from it, or from `PopupWithAnswer`,
/// and open it through the `PopupSystem`. A popup that needs data takes them in a `SetData`, before
/// it is seen.
class PopupBase : public Engine::Component {
 public:
  using Listener = std::function<void(PopupBase&)>;

  /// True after its show animation, until its hide animation has ended.
  bool IsVisible() const { return _is_visible; }
  /// True as soon as it begins to go.
  bool IsClosing() const { return _is_closing; }

  /// Shows it. Ends when the animation has ended, or when the popup is closed before that.
  Engine::Task<> Show();
  /// Closes it, if it isn't closing already. Ends when it is gone: too late for its own routines.
  Engine::Task<> Dismiss();
  /// Ends when it is gone, whoever has closed or destroyed it.
  Engine::Task<> Closed() const;

  /// Closes the popup with what `end` ends, or at once if that is over already.
  Engine::Task<> CloseWith(std::stop_token end);

  /// Called after the show animation, just before `IsVisible` becomes true.
  Engine::Handle OnShow(Listener listener) { return _shown.Add(std::move(listener)); }
  Engine::Handle OnPreDismiss(Listener listener) { return _closing.Add(std::move(listener)); }
  /// Called after the hide animation, but not when the popup is destroyed without `Dismiss`. Its
  /// objects exist until the end of the frame.
  Engine::Handle OnDismiss(Listener listener) { return _dismissed.Add(std::move(listener)); }

 protected:
  /// For what takes time: fingers can't reach the popup until the task has ended.
  Engine::Task<> RestUntilDone(Engine::Task<> task);
  /// While it can't be touched, fingers reach what lies below it.
  void SetTouchable(bool is_touchable);

 private:
  using Event = Engine::SharedListeners<PopupBase&>;

  Engine::Task<> Hide();
  /// Stops an animation that is still running.
  Engine::Task<> Play(Behaviours::DisplayBehaviourBase* animation);

  Event _shown;
  Event _closing;
  Event _dismissed;

  bool _is_visible = false;
  bool _is_closing = false;
  Engine::Tween _motion;
};

}  // namespace Qtr::Popups
