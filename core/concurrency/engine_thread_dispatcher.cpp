/*
 * Runs actions on the main thread: at once when the caller is already on it, otherwise from a
 * queue that RunFrame empties in the Dispatch phase of the frame. Timers reach the main thread
 * through the same Invoke and hold only a weak pointer to _self. Dispose resets _self, so a wait
 * that ends after that runs nothing.
 */
#include "core/concurrency/engine_thread_dispatcher.h"

#include <stop_token>
#include <utility>

#include "engine/runtime/waits.h"

namespace Qorvel::Core::EngineUtil {

/// Everything it does to its wait happens on the main thread.
class EngineThreadDispatcher::Timer final : public Util::ITimer {
 public:
  Timer(std::weak_ptr<EngineThreadDispatcher> dispatcher, Engine::Seconds delay, Action action)
      : _dispatcher(std::move(dispatcher)), _action(std::move(action)) {
    RestartWithTime(delay);
  }
  ~Timer() override { Cancel(); }

  void Cancel() override { _wait.request_stop(); }

  void RestartWithTime(Engine::Seconds delay) override {
    Cancel();
    // A stop source that has been stopped stays stopped, so the new wait needs a fresh one; the
    // old token still refers to the old source.
    _wait = {};
    if (const auto dispatcher = _dispatcher.lock()) {
      dispatcher->Invoke(
          [delay, cancel = _wait.get_token(), owner = _dispatcher, action = _action] {
            Engine::Delay(delay, cancel).Then([owner, action](const Engine::Task<>& wait) {
              if (wait.IsDone() && !owner.expired()) Util::RunGuarded(action);
            });
          });
    }
  }

 private:
  const std::weak_ptr<EngineThreadDispatcher> _dispatcher;
  const Action _action;
  std::stop_source _wait;
};

EngineThreadDispatcher::EngineThreadDispatcher()
    : _frame(_loop.On(Engine::FramePhase::Dispatch, [this] { RunFrame(); })) {}

void EngineThreadDispatcher::Invoke(Action action) {
  if (!IsUsable()) return;
  if (_loop.IsMainThread()) return action();
  const std::scoped_lock lock(_mutex);
  _arrived.push_back(std::move(action));
}

std::unique_ptr<Util::ITimer> EngineThreadDispatcher::StartTimer(Engine::Seconds delay,
                                                                 Action action) {
  if (!IsUsable()) return nullptr;
  return std::make_unique<Timer>(_self, delay, std::move(action));
}

std::shared_ptr<Util::IHeartBeat> EngineThreadDispatcher::GenerateHeartBeat() {
  return IsUsable() ? _heart_beat : nullptr;
}

void EngineThreadDispatcher::Dispose() {
  ThreadDispatcherBase::Dispose();
  _frame.End();
  _self.reset();
}

void EngineThreadDispatcher::RunFrame() {
  {
    const std::scoped_lock lock(_mutex);
    // Only the swap needs the lock. Actions run without it, so other threads can go on queueing;
    // what they add from now on waits for the next frame.
    std::swap(_arrived, _running);
  }
  for (const Action& action : _running) Util::RunGuarded(action);
  _running.clear();
  _heart_beat->Pump();
}

}  // namespace Qorvel::Core::EngineUtil
