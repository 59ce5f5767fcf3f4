#pragma once

#include <concepts>
#include <functional>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "engine/runtime/current.h"
#include "engine/runtime/task.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/objects/ref.h"
#include "framework/screens/popup_base.h"
#include "framework/screens/popups_controller.h"

namespace Qtr::Popups {

enum class EPopupPriority {
  /// Shows at once, in place of everything that shows or waits.
  ShowStopper,
  /// Waits for the current popup alone.
  High,
  Normal
};

/// What a popup does when another one is there already. Without stacking it waits for its turn.
struct StackingOptions {
  bool IsStacking = false;
  /// The other one stays below it, and is there again when this one has gone.
  bool KeepPrevious = false;
};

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
  /// Brings what the popup at this address needs. Done at once when all of it is there, as it is
  /// for a program that comes with everything.
  using Download = std::function<Engine::Task<>(const std::string& address)>;

  static PopupSystem& Current() { return *Engine::current<PopupSystem>; }

  explicit PopupSystem(Download download = {});

  /// Before the first popup.
  void Init(PopupsController& canvas) { _canvas = canvas; }

  /// Ends when the popup has come, or has to wait for its turn. Empty when it couldn't be made, or
  /// is gone again by then.
  template <std::derived_from<PopupBase> T>
    requires(!NeedsData<T>)
  Engine::Task<Engine::Ref<T>> ShowPopup(std::string address, StackingOptions stacking = {},
                                         EPopupPriority priority = EPopupPriority::Normal) {
    const auto find = [](Engine::Object& made) { return made.Get<T>(); };
    const auto popup = co_await Show(std::move(address), find, stacking, priority);
    co_return static_cast<T*>(popup.Get());
  }

  /// The same for a popup that needs `data`.
  template <std::derived_from<PopupBase> T, class Data>
    requires requires(T& popup, const Data& data) { popup.SetData(data); }
  Engine::Task<Engine::Ref<T>> ShowPopup(std::string address, Data data,
                                         StackingOptions stacking = {},
                                         EPopupPriority priority = EPopupPriority::Normal) {
    const auto fill = [&data](Engine::Object& made) {
      T* popup = made.Get<T>();
      if (popup) popup->SetData(data);
      return popup;
    };
    const auto popup = co_await Show(std::move(address), fill, stacking, priority);
    co_return static_cast<T*>(popup.Get());
  }

  /// On top of the others.
  Engine::Ref<PopupBase> CurrentPopup() const { return _open.empty() ? nullptr : _open.back(); }

  /// Destroys all but the current one.
  void Clear();
  /// Closes the current one, too.
  void ClearAndDismiss();

 private:
  /// Finds the popup in what its layout has made, and gives it its data.
  using Prepare = std::function<PopupBase*(Engine::Object&)>;

  Engine::Task<Engine::Ref<PopupBase>> Show(std::string address, Prepare prepare,
                                            StackingOptions stacking, EPopupPriority priority);
  Engine::Task<Engine::Ref<PopupBase>> Make(const std::string& address, const Prepare& prepare);
  void GoOnWithoutTop();

  const Download _download;
  Engine::Ref<PopupsController> _canvas;

  // What is destroyed stays in them, as an empty reference, until its turn comes.
  std::vector<Engine::Ref<PopupBase>> _open;                     // the topmost last
  std::multimap<EPopupPriority, Engine::Ref<PopupBase>> _queue;  // not seen yet

  const Engine::Handle _each_frame;
  Engine::MakeCurrent<PopupSystem> _current{*this};
};

}  // namespace Qtr::Popups
