#include "core/routines/coroutine_wait.h"

#include <stdexcept>
#include <utility>

#include "core/text/type_name.h"

namespace Qorvel::Core::CustomCoroutines {

void Wait::NotifyWhenDone(Util::ThreadDispatcherBase& dispatcher, Util::Action callback) {
  _timer = dispatcher.StartTimer(_time, [weak = weak_from_this(), callback = std::move(callback)] {
    const auto self = weak.lock();
    if (!self) return;
    self->_is_done = true;
    callback();
  });
}

void WaitForNotify::Notify() {
  _is_notified = true;
  for (const auto& callback : std::exchange(_callbacks, {})) callback();
}

void WaitForNotify::NotifyWhenDone(Util::ThreadDispatcherBase&, Util::Action callback) {
  _callbacks.push_back(std::move(callback));
}

std::shared_ptr<ICoroutineWait> ToWait(const std::any& value, const Adapters& adapters) {
  for (const auto& adapter : adapters) {
    if (auto wait = adapter->Convert(value)) return wait;
  }
  throw std::runtime_error("Unexpected object returned from custom coroutine: " +
                           (value.has_value() ? FullName(value.type()) : ""));
}

}  // namespace Qorvel::Core::CustomCoroutines
