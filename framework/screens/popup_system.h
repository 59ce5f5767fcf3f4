#pragma once

#include <concepts>
#include <functional>
#include <map>
#include <stop_token>
#include <string>
#include <utility>
#include <vector>

#include "engine/runtime/current.h"
#include "engine/runtime/listeners.h"
#include "engine/runtime/task.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/objects/template.h"
#include "framework/screens/popup_base.h"
#include "framework/screens/popups_controller.h"

namespace Qtr::Popups {

enum class EPopupPriority {
  /// Opens at once, and closes all popups that are open or waiting.
  ShowStopper,
  /// Waits only for the current popup.
  High,
  Normal
};

/// What happens when another popup is already open. Without stacking, the new one waits for its
/// turn.
struct StackingOptions {
  bool IsStacking = false;
  /// The other popup stays open below the new one. Otherwise it is closed.
  bool KeepPrevious = false;
};
inline constexpr StackingOptions Above{.IsStacking = true, .KeepPrevious = true};
inline constexpr StackingOptions Replacing{.IsStacking = true};

/// True for a popup with a `SetData`.
template <class T>
concept NeedsData = requires { &T::SetData; };

/// Decides which popup shows when. Make it before the stage: it has to outlive that.
///
///     const auto rematch = co_await PopupSystem::Current().ShowPopup<Rematch>("Popup - Rematch");
///     if (!rematch) co_return;  // it couldn't be made, and the log says why
///     if (co_await rematch->Answer() == RematchAnswer::Play) PlayAgain();
class PopupSystem {
 public:
  /// Downloads what the popup at this address needs. The task is done at once when nothing is
  /// missing.
  using Download = std::function<Engine::Task<>(const std::string& address)>;

  static PopupSystem& Current() { return *Engine::current<PopupSystem>; }

  explicit PopupSystem(Download download = {});

  /// Before the first popup.
  void Init(PopupsController& canvas) { _canvas = canvas; }

  /// Ends when the popup is open, or has to wait for its turn. The reference is empty when the
  /// popup couldn't be made, or is already gone. The popup closes with `end`, and doesn't open if
  /// that comes while it is being made.
  template <std::derived_from<PopupBase> T>
    requires(!NeedsData<T>)
  Engine::Task<Engine::Ref<T>> ShowPopup(std::string address, StackingOptions stacking = {},
                                         std::stop_token end = {},
                                         EPopupPriority priority = EPopupPriority::Normal) {
    const auto find = [](Engine::Object& made) { return made.Get<T>(); };
    const auto popup = co_await Show(std::move(address), find, stacking, std::move(end), priority);
    co_return static_cast<T*>(popup.Get());
  }

  /// The same for a popup that needs `data`.
  template <std::derived_from<PopupBase> T, class Data>
    requires requires(T& popup, const Data& data) { popup.SetData(data); }
  Engine::Task<Engine::Ref<T>> ShowPopup(std::string address, Data data,
                                         StackingOptions stacking = {}, std::stop_token end = {},
                                         EPopupPriority priority = EPopupPriority::Normal) {
    const auto fill = [&data](Engine::Object& made) {
      T* popup = made.Get<T>();
      if (popup) popup->SetData(data);
      return popup;
    };
    const auto popup = co_await Show(std::move(address), fill, stacking, std::move(end), priority);
    co_return static_cast<T*>(popup.Get());
  }

  /// Makes the pictures of a popup that may be opened soon. They go with the scene.
  Engine::Task<> Prepare(Engine::Template popup);

  /// The listener is told why a popup can't be made.
  Engine::Handle OnLoadError(std::function<void(const std::string&)> listener) {
    return _load_error.Add(std::move(listener));
  }

  /// The topmost popup, or none.
  Engine::Ref<PopupBase> CurrentPopup() const { return _open.empty() ? nullptr : _open.back(); }

  /// The topmost popup has nothing to ask any more, but takes its time to go. If no other is open,
  /// the game is bright and can be touched; what it opens meanwhile comes at once.
  void LightUpGame();
  /// Nothing is asked of the player, or about to be.
  bool IsQuiet() const { return _in_the_making == 0 && (_open.empty() || IsGameLitUp()); }
  /// The popup that has lit up the game, until it is gone.
  Engine::Ref<PopupBase> LingeringPopup() const { return _lingering; }

  /// Destroys all popups except the current one.
  void Clear();
  /// Closes the current one, too, and those that are still being made.
  void ClearAndDismiss();

 private:
  /// Finds the popup in what its layout has made, and gives it its data.
  using Fill = std::function<PopupBase*(Engine::Object&)>;

  Engine::Task<Engine::Ref<PopupBase>> Show(std::string address, Fill fill,
                                            StackingOptions stacking, std::stop_token end,
                                            EPopupPriority priority);
  Engine::Task<Engine::Ref<PopupBase>> Make(const std::string& address, const Fill& fill);
  /// A popup that was already open appears without its animation.
  Engine::Task<> BringToFront(PopupBase& popup);
  void GoOnWithoutTop();
  bool IsGameLitUp() const;

  const Download _download;
  Engine::Ref<PopupsController> _canvas;

  // References to destroyed popups are empty. They are removed when the topmost popup has gone.
  std::vector<Engine::Ref<PopupBase>> _open;                     // the topmost last
  std::multimap<EPopupPriority, Engine::Ref<PopupBase>> _queue;  // not seen yet

  Engine::Ref<PopupBase> _in_front;  // of the overlay
  Engine::Ref<PopupBase> _lingering;

  int _in_the_making = 0;
  std::stop_source _coming;  // stopped for those in the making, which then don't open any more
  Engine::Listeners<const std::string&> _load_error;

  const Engine::Handle _each_frame;
  Engine::MakeCurrent<PopupSystem> _current{*this};
};

}  // namespace Qtr::Popups
