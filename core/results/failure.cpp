#include "core/results/failure.h"

#include "engine/runtime/shared_listeners.h"

namespace Qorvel::Core::Util {

namespace {

auto& ErrorListeners() {
  static auto& listeners =
      *new Engine::SharedListeners<const ErrorInfo<>&>;  // never destroyed: threads may fail while
                                                         // the program ends
  return listeners;
}

}  // namespace

Engine::Handle OnAnyError(std::function<void(const ErrorInfo<>&)> listener) {
  return ErrorListeners().Add(std::move(listener));
}

void Detail::TellOfError(const ErrorInfo<>& info) {
  ErrorListeners().Call(info);
}

}  // namespace Qorvel::Core::Util
