#pragma once

#include <functional>
#include <utility>

#include "engine/runtime/listeners.h"

namespace Pennoro::Core::Signals {

/// News that some parts of the program tell and others listen to. Each kind of news is a type of
/// its own, and the `SignalBus` has the one signal of each.
///
///     struct CoinsChangedSignal : Signal<std::int64_t> {};
///
///     _shown += SignalBus::Get<CoinsChangedSignal>().AddListener([this](auto coins) { ... });
///     SignalBus::Get<CoinsChangedSignal>().Emit(250);
///
/// A listener that throws ends the emit. For the main thread.
template <class... Args>
class Signal {
 public:
  using Listener = std::function<void(const Args&...)>;

  /// Listens until the handle ends.
  Engine::Handle AddListener(Listener listener) { return _listeners.Add(std::move(listener)); }
  /// Like ending the handle, but an emit that is running still reaches the listener.
  void RemoveListener(Engine::Handle handle) { _listeners.Remove(std::move(handle)); }
  void RemoveAllListeners() { _listeners.Clear(); }

  /// Base listeners hear the news last and outlast `RemoveAllListeners`. Commands are bound so.
  Engine::Handle AddBaseListener(Listener listener) {
    return _base_listeners.Add(std::move(listener));
  }

  void Emit(Args... args) const {
    if (_listeners.Call(args...)) _base_listeners.Call(args...);
  }

 private:
  Engine::Listeners<const Args&...> _listeners;
  Engine::Listeners<const Args&...> _base_listeners;
};

}  // namespace Pennoro::Core::Signals
