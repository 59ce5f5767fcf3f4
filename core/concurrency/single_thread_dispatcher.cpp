/*
 * Runs actions one after another on an engine worker, borrowed only while there is something to
 * do. The action that finds the queue empty starts RunAll, which goes on until Next finds nothing
 * left. An action stays in the queue while it runs, so an empty queue means that nothing is
 * waiting or running; WaitToFinish and Count rely on that.
 */
#include "core/concurrency/single_thread_dispatcher.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "engine/runtime/workers.h"

namespace Qorvel::Core::Util {

/// Shared with the worker that runs it, which may still be leaving when the dispatcher goes.
class SingleThreadDispatcher::Queue : public std::enable_shared_from_this<Queue> {
 public:
  explicit Queue(int max_size) : _max_size(static_cast<std::size_t>(max_size)) {}

  void Invoke(Action action) {
    // An action that invokes another runs it at once, nested, past the queue and its limit.
    if (IsRunningHere()) return action();
    {
      const std::scoped_lock lock(_mutex);
      // The running action counts, too: with a limit of 2, one running and one waiting fill the
      // queue, and a third is dropped silently.
      if (_actions.size() >= _max_size) return;
      _actions.push_back(std::move(action));
      if (_actions.size() > 1) return;
    }
    Engine::Workers::Current().Run([self = shared_from_this()] { self->RunAll(); });
  }

  void WaitToFinish() {
    // An action that waited here would wait for its own end.
    if (IsRunningHere()) return;
    std::unique_lock lock(_mutex);
    _has_finished.wait(lock, [this] { return _actions.empty(); });
  }

  bool IsEmpty() const {
    const std::scoped_lock lock(_mutex);
    return _actions.empty();
  }

 private:
  bool IsRunningHere() const { return _thread == std::this_thread::get_id(); }

  void RunAll() {
    _thread = std::this_thread::get_id();
    for (const Action* action = First(); action; action = Next()) RunGuarded(*action);
  }

  const Action* First() const {
    const std::scoped_lock lock(_mutex);
    // The pointer is used after the lock is released. That works because push_back on a deque
    // leaves references to its elements valid.
    return &_actions.front();
  }

  /// The running action stays at the front until it has ended.
  const Action* Next() {
    Action ended;  // goes outside the lock: what it holds may call us
    const std::scoped_lock lock(_mutex);
    ended = std::move(_actions.front());
    _actions.pop_front();
    if (!_actions.empty()) return &_actions.front();
    // Cleared under the lock: once that is released, another thread may start a new run, whose id
    // a late clear would wipe out.
    _thread = std::thread::id{};
    _has_finished.notify_all();
    return nullptr;
  }

  const std::size_t _max_size;
  mutable std::mutex _mutex;
  std::condition_variable _has_finished;
  std::deque<Action> _actions;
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
  return std::make_unique<ThreadedTimer>(delay,
                                         [this, action = std::move(action)] { Invoke(action); });
}

std::shared_ptr<IHeartBeat> SingleThreadDispatcher::GenerateHeartBeat() {
  if (!IsUsable()) return nullptr;
  return std::make_shared<TimerHeartBeat>(*this, TimerHeartBeatPeriod);
}

void SingleThreadDispatcher::Dispose() {
  if (IsDisposed()) return;
  WaitToFinish();
  ThreadDispatcherBase::Dispose();
}

void SingleThreadDispatcher::WaitToFinish() {
  _queue->WaitToFinish();
}

int SingleThreadDispatcher::Count() const {
  // Only tells work from no work: three queued actions also give 1.
  return _queue->IsEmpty() ? 0 : 1;
}

}  // namespace Qorvel::Core::Util
