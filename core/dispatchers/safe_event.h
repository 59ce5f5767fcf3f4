#pragma once

#include <functional>
#include <utility>

#include "engine/runtime/console.h"
#include "engine/runtime/shared_listeners.h"

namespace Qorvel::Core::Util {

/// An event whose listeners can stop neither each other nor the one who raises it: what they throw
/// is reported on the console. For any thread.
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
