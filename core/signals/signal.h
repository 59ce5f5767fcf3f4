#pragma once

#include <functional>
#include <utility>

#include "engine/runtime/listeners.h"

namespace Pennoro::Core::Signals {

/// An event that some parts of the program emit and others listen to. Each kind of event is a type
/// of its own, and the `SignalBus` has the one signal of each type.
///
///     struct CoinsChangedSignal : Signal<std::int64_t> {};
///
///     _shown += SignalBus::Get<CoinsChangedSignal>().AddListener([this](auto coins) { ... });
///     SignalBus::Get<CoinsChangedSignal>().Emit(250);
///
/// A listener that throws ends the emit, and fails whoever emits: a task of a chain, say. For the
/// main thread.
template <class... Args>
class Signal {
 public:
  using Listener = std::function<void(const Args&...)>;

  /// Listens until the handle ends.
  Engine::Handle AddListener(Listener listener) { return _listeners.Add(std::move(listener)); }
  /// Like ending the handle, but a running emit still calls the listener.
  void RemoveListener(Engine::Handle handle) { _listeners.Remove(std::move(handle)); }
  void RemoveAllListeners() { _listeners.Clear(); }

  /// Base listeners are called after the others, and `RemoveAllListeners` doesn't remove them.
  /// Commands are bound this way.
  Engine::Handle AddBaseListener(Listener listener) {
    return _base_listeners.Add(std::move(listener));
  }

  void Emit(Args... args) const {
    if (_listeners.CallUnguarded(args...)) _base_listeners.CallUnguarded(args...);
  }

 private:
  Engine::Listeners<const Args&...> _listeners;
  Engine::Listeners<const Args&...> _base_listeners;
};

}  // namespace Pennoro::Core::Signals
