#pragma once

#include <functional>

#include "core/dispatchers/safe_event.h"
#include "engine/runtime/task.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/tweens/tween.h"
#include "framework/screens/display_behaviour_base.h"

namespace Qtr::Popups {

/// A window that lies over the game until it is closed. Derive from it, or from `PopupWithAnswer`,
/// and open it through the `PopupSystem`. A popup that needs data takes them in a `SetData`, before
/// it is seen.
class PopupBase : public Engine::Component {
 public:
  using Listener = std::function<void(PopupBase&)>;

  /// From the end of its coming to the end of its going.
  bool IsVisible() const { return _is_visible; }

  /// Lets it come. Ends when it is there, or was closed on the way.
  Engine::Task<> Show();
  /// Lets it go, if it isn't going already. Ends when it is gone.
  Engine::Task<> Dismiss();
  /// Ends when it is gone, whoever has closed or destroyed it.
  Engine::Task<> Closed() const;

  /// When it has come, before it counts as visible.
  Engine::Handle OnShow(Listener listener) { return _shown.Add(std::move(listener)); }
  Engine::Handle OnPreDismiss(Listener listener) { return _closing.Add(std::move(listener)); }
  /// When it has gone, unless it was simply destroyed. Its objects last until the end of the frame.
  Engine::Handle OnDismiss(Listener listener) { return _dismissed.Add(std::move(listener)); }

 protected:
  bool IsClosing() const { return _is_closing; }

 private:
  using Event = Qorvel::Core::Util::SafeEvent<PopupBase&>;

  Engine::Task<> Hide();
  /// In place of one that is still running.
  Engine::Task<> Play(Behaviours::DisplayBehaviourBase* animation);

  Event _shown;
  Event _closing;
  Event _dismissed;

  bool _is_visible = false;
  bool _is_closing = false;
  Engine::Tween _motion;
};

}  // namespace Qtr::Popups
