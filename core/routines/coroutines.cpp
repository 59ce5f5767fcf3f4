#include "core/routines/coroutines.h"

#include <utility>

namespace Qorvel::Core::CustomCoroutines {

Coroutines::Coroutines(std::shared_ptr<Util::ThreadDispatcherBase> dispatcher, Adapters adapters) {
  _runner->dispatcher = std::move(dispatcher);
  _runner->adapters = std::move(adapters);
}

Coroutines::~Coroutines() {
  _runner->has_gone = true;
  // Lets go of the routines on their own thread, where one may be taking its last step. A
  // dispatcher that takes no more actions destroys this one at once, which does the same.
  std::shared_ptr<void> waiting(nullptr, [runner = _runner](std::nullptr_t) {
    const auto ended = std::exchange(runner->waiting, {});
  });
  _runner->dispatcher->Invoke([waiting = std::move(waiting)] {});
}

std::shared_ptr<CustomCoroutine> Coroutines::Begin(Routine routine) {
  auto coroutine = Wrap(std::move(routine));
  Begin(coroutine);
  return coroutine;
}

std::shared_ptr<CustomCoroutine> Coroutines::Wrap(Routine routine) {
  return std::make_shared<CustomCoroutine>(std::move(routine), _runner);
}

void Coroutines::Begin(const std::shared_ptr<CustomCoroutine>& coroutine) {
  coroutine->Start();
}

Routine Coroutines::TakeTurn(std::shared_ptr<Runner> runner) {
  const auto caller = runner->running->_parent;
  auto& turn = runner->turns[caller->Name()];
  const auto holder = turn.lock();
  if (!holder || holder->Executed()) {
    turn = caller;
    co_return;
  }
  const Engine::TaskCompletionSource<> has_finished;
  holder->Finally([has_finished] { has_finished.SetResult(); });
  co_yield has_finished.Task();
}

}  // namespace Qorvel::Core::CustomCoroutines
