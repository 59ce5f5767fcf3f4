#include "core/dispatchers/single_thread_dispatcher.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>
#include <thread>

#include "engine/runtime/console.h"
#include "engine/runtime/workers.h"

namespace Qorvel::Core::Util {

/// Shared with the worker that runs it, the timers and the heartbeats, because the dispatcher may
/// be destroyed before them.
class SingleThreadDispatcher::Queue : public std::enable_shared_from_this<Queue> {
 public:
  explicit Queue(int max_size) : _max_size(static_cast<std::size_t>(max_size)) {}

  void Invoke(Action action) {
    if (IsRunningHere()) return action();
    {
      const std::scoped_lock lock(_mutex);
      if (_is_closed || _actions.size() >= _max_size) return;
      _actions.push_back(std::move(action));
      if (_actions.size() > 1) return;
    }
    Engine::Workers::Current().Run([self = shared_from_this()] { self->RunAll(); });
  }

  void WaitToFinish() {
    if (IsRunningHere()) {
      while (const auto waiting = TakeWaiting()) Engine::RunGuarded(*waiting);
    } else {
      std::unique_lock lock(_mutex);
      _has_finished.wait(lock, [this] { return _actions.empty(); });
    }
  }

  void Close() {
    const std::scoped_lock lock(_mutex);
    _is_closed = true;
  }

  bool IsEmpty() const {
    const std::scoped_lock lock(_mutex);
    return _actions.empty();
  }

 private:
  bool IsRunningHere() const { return _thread == std::this_thread::get_id(); }

  void RunAll() {
    _thread = std::this_thread::get_id();
    do {
      Engine::RunGuarded(TakeFirst());  // destroys the action before its place is freed
    } while (FreeFirstPlace());
  }

  Action TakeFirst() {
    const std::scoped_lock lock(_mutex);
    return std::move(_actions.front());
  }

  /// False when nothing else waits.
  bool FreeFirstPlace() {
    const std::scoped_lock lock(_mutex);
    _actions.pop_front();
    if (!_actions.empty()) return true;
    _thread = std::thread::id{};
    _has_finished.notify_all();
    return false;
  }

  /// The next action after the one that is running.
  std::optional<Action> TakeWaiting() {
    const std::scoped_lock lock(_mutex);
    if (_actions.size() < 2) return {};
    const auto next = _actions.begin() + 1;
    std::optional<Action> waiting = std::move(*next);
    _actions.erase(next);
    return waiting;
  }

  const std::size_t _max_size;
  mutable std::mutex _mutex;
  std::condition_variable _has_finished;
  std::deque<Action> _actions;
  bool _is_closed = false;
  std::atomic<std::thread::id> _thread;
};

SingleThreadDispatcher::SingleThreadDispatcher(int max_queue_size)
    : _queue(std::make_shared<Queue>(max_queue_size)) {}

SingleThreadDispatcher::~SingleThreadDispatcher() {
  Dispose();
}

void SingleThreadDispatcher::Invoke(Action action) {
  if (IsUsable()) _queue->Invoke(std::move(action));
}

std::unique_ptr<ITimer> SingleThreadDispatcher::StartTimer(Engine::Seconds delay, Action action) {
  if (!IsUsable()) return nullptr;
  return std::make_unique<ThreadedTimer>(
      delay, [queue = _queue, action = std::move(action)] { queue->Invoke(action); });
}

std::shared_ptr<IHeartBeat> SingleThreadDispatcher::GenerateHeartBeat() {
  if (!IsUsable()) return nullptr;
  return std::make_shared<TimerHeartBeat>(
      TimerHeartBeatPeriod, [queue = _queue](const Action& beat) { queue->Invoke(beat); });
}

void SingleThreadDispatcher::Dispose() {
  _queue->Close();
  _queue->WaitToFinish();
  ThreadDispatcherBase::Dispose();
}

void SingleThreadDispatcher::WaitToFinish() {
  _queue->WaitToFinish();
}

int SingleThreadDispatcher::Count() const {
  return _queue->IsEmpty() ? 0 : 1;
}

}  // namespace Qorvel::Core::Util
