#include "core/dispatchers/engine_thread_dispatcher.h"

#include <mutex>
#include <stop_token>
#include <thread>
#include <utility>
#include <vector>

#include "engine/runtime/console.h"
#include "engine/runtime/frame_loop.h"
#include "engine/runtime/waits.h"

namespace Qorvel::Core::EngineUtil {

/// Shared with the timers and the frame loop, because the dispatcher may be destroyed before them.
class EngineThreadDispatcher::Queue {
 public:
  void Invoke(Action action) {
    if (std::this_thread::get_id() == _main_thread) return action();
    const std::scoped_lock lock(_mutex);
    if (IsOpen()) _arrived.push_back(std::move(action));
  }

  void RunFrame() {
    {
      const std::scoped_lock lock(_mutex);
      std::swap(_arrived, _running);
    }
    for (const Action& action : _running) {
      if (IsOpen()) Engine::RunGuarded(action);
    }
    _running.clear();
    if (IsOpen()) _heart_beat->Pump();
  }

  void Close() {
    std::vector<Action> dropped;  // destroyed after the lock: its destructors may call us
    const std::scoped_lock lock(_mutex);
    _is_open = false;
    dropped.swap(_arrived);
  }

  bool IsOpen() const { return _is_open; }
  const std::shared_ptr<Util::ManualHeartBeat>& HeartBeat() const { return _heart_beat; }

 private:
  const std::thread::id _main_thread = std::this_thread::get_id();
  const std::shared_ptr<Util::ManualHeartBeat> _heart_beat =
      std::make_shared<Util::ManualHeartBeat>();
  std::atomic<bool> _is_open = true;
  std::mutex _mutex;
  std::vector<Action> _arrived;
  std::vector<Action> _running;
};

/// Its wait is started and ended on the main thread only.
class EngineThreadDispatcher::Timer final : public Util::ITimer {
 public:
  Timer(std::shared_ptr<Queue> queue, Engine::Seconds delay, Action action)
      : _queue(std::move(queue)), _action(std::move(action)) {
    RestartWithTime(delay);
  }
  ~Timer() override { Cancel(); }

  void Cancel() override { _wait.request_stop(); }

  void RestartWithTime(Engine::Seconds delay) override {
    Cancel();
    if (!_queue->IsOpen()) return;
    _wait = {};
    _queue->Invoke([delay, cancel = _wait.get_token(), queue = _queue, action = _action] {
      Engine::Delay(delay, cancel).Then([queue, action](const Engine::Task<>& wait) {
        if (wait.IsDone() && queue->IsOpen()) Engine::RunGuarded(action);
      });
    });
  }

 private:
  const std::shared_ptr<Queue> _queue;
  const Action _action;
  std::stop_source _wait;
};

EngineThreadDispatcher::EngineThreadDispatcher()
    : _queue(std::make_shared<Queue>()),
      _frame(Engine::FrameLoop::Current().On(Engine::FramePhase::Dispatch,
                                             [queue = _queue] { queue->RunFrame(); })) {}

EngineThreadDispatcher::~EngineThreadDispatcher() {
  Dispose();
}

void EngineThreadDispatcher::Invoke(Action action) {
  if (IsUsable()) _queue->Invoke(std::move(action));
}

std::unique_ptr<Util::ITimer> EngineThreadDispatcher::StartTimer(Engine::Seconds delay,
                                                                 Action action) {
  if (!IsUsable()) return nullptr;
  return std::make_unique<Timer>(_queue, delay, std::move(action));
}

std::shared_ptr<Util::IHeartBeat> EngineThreadDispatcher::GenerateHeartBeat() {
  return IsUsable() ? _queue->HeartBeat() : nullptr;
}

void EngineThreadDispatcher::Dispose() {
  ThreadDispatcherBase::Dispose();
  _frame.End();
  _queue->Close();
}

}  // namespace Qorvel::Core::EngineUtil
