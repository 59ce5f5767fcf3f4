#include "core/routines/coroutines.h"

namespace Qorvel::Core::CustomCoroutines {

Coroutines::Coroutines(std::shared_ptr<Util::ThreadDispatcherBase> dispatcher, Adapters adapters) {
  _runner->dispatcher = std::move(dispatcher);
  _runner->adapters = std::move(adapters);
}

Coroutines::~Coroutines() {
  _runner->has_gone = true;
  _runner->waiting.clear();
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

Routine Coroutines::Exclusive() {
  const auto caller = _runner->running->_parent;
  auto& turn = _turns[caller->Name()];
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
