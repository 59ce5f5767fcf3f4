#pragma once

#include <functional>
#include <utility>

#include "engine/runtime/console.h"
#include "engine/runtime/shared_listeners.h"

namespace Qorvel::Core::Util {

/// An event whose listeners may throw: the exception is reported on the console, and the next
/// listener is called. For any thread.
template <class... Args>
class SafeEvent {
 public:
  Engine::Handle Add(std::function<void(Args...)> listener) {
    return _listeners.Add([listener = std::move(listener)](Args... args) {
      Engine::RunGuarded([&] { listener(args...); });
    });
  }

  void SafeInvoke(Args... args) const { _listeners.Call(args...); }

 private:
  Engine::SharedListeners<Args...> _listeners;
};

}  // namespace Qorvel::Core::Util
