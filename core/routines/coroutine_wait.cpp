/*
 * Collects callbacks until a wait ends and then calls each once; `Wait` leaves this to its `_end`,
 * which a timer notifies. `ToWait` finds the wait for a yielded value.
 */
#include "core/routines/coroutine_wait.h"

#include <stdexcept>
#include <utility>

#include "core/text/type_name.h"

namespace Qorvel::Core::CustomCoroutines {

void WaitForNotify::Notify() {
  std::vector<Util::Action> callbacks;
  {
    const std::scoped_lock lock(_mutex);
    _is_notified = true;
    callbacks.swap(_callbacks);
  }
  // Called without the lock, because a callback may use this object again and would block on its
  // own thread. A second `Notify` finds an empty list.
  for (const auto& callback : callbacks) callback();
}

void WaitForNotify::NotifyWhenDone(Util::ThreadDispatcherBase&, Util::Action callback) {
  {
    const std::scoped_lock lock(_mutex);
    if (!_is_notified) return _callbacks.push_back(std::move(callback));
  }
  callback();
}

void Wait::NotifyWhenDone(Util::ThreadDispatcherBase& dispatcher, Util::Action callback) {
  _end.NotifyWhenDone(dispatcher, std::move(callback));
  std::call_once(_has_begun, [&] {
    // The weak pointer keeps the timer, which this object owns, from keeping its owner alive.
    _timer = dispatcher.StartTimer(_time, [weak = weak_from_this()] {
      if (const auto self = weak.lock()) self->_end.Notify();
    });
  });
}

std::shared_ptr<ICoroutineWait> ToWait(const std::any& value, const Adapters& adapters) {
  for (const auto& adapter : adapters) {
    if (auto wait = adapter->Convert(value)) return wait;
  }
  throw std::runtime_error("Unexpected object returned from custom coroutine: " +
                           (value.has_value() ? FullName(value.type()) : ""));
}

}  // namespace Qorvel::Core::CustomCoroutines
