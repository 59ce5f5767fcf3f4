#include "engine/runtime/workers.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <utility>

namespace Engine {

struct Workers::Queue {
  std::mutex mutex;
  std::condition_variable changed;
  std::deque<std::function<void()>> jobs;
  bool is_closing = false;
};

/// Runs jobs from the common queue, but routines that return to this worker come first.
class Workers::Worker final : public Executor {
 public:
  explicit Worker(std::shared_ptr<Queue> queue) : _queue(std::move(queue)) {}

  void Resume(std::coroutine_handle<> routine) override {
    {
      const std::scoped_lock lock(_queue->mutex);
      if (!_has_ended) {
        _returned.push_back(routine);
        _queue->changed.notify_all();
        return;
      }
    }
    routine.resume();  // the worker's thread has ended, and the routine has to end somewhere
  }

  void Run() {
    std::unique_lock lock(_queue->mutex);
    while (true) {
      if (!_returned.empty()) {
        const auto routine = _returned.front();
        _returned.pop_front();
        lock.unlock();
        routine.resume();
        lock.lock();
      } else if (!_queue->jobs.empty()) {
        auto job = std::move(_queue->jobs.front());
        _queue->jobs.pop_front();
        lock.unlock();
        job();
        job = nullptr;
        lock.lock();
      } else if (_queue->is_closing) {
        _has_ended = true;
        return;
      } else {
        _queue->changed.wait(lock);
      }
    }
  }

 private:
  const std::shared_ptr<Queue> _queue;
  std::deque<std::coroutine_handle<>> _returned;
  bool _has_ended = false;
};

Workers& Workers::Current() {
  Workers* workers = current<Workers>;
  if (workers) return *workers;
  static Workers usual;
  return usual;
}

Workers::Workers(int count) : _has_threads(count > 0), _queue(std::make_shared<Queue>()) {
  for (int i = 0; i < count; ++i) {
    _threads.emplace_back([queue = _queue] {
      const auto worker = std::make_shared<Worker>(queue);
      Executor::Current() = worker;
      worker->Run();
    });
  }
  _current.emplace(*this);  // last, as other threads use it at once
}

Workers::~Workers() {
  _current.reset();  // from now on, `Workers::Current()` gives others
  {
    const std::scoped_lock lock(_queue->mutex);
    _queue->is_closing = true;
    _queue->changed.notify_all();
  }
  _threads.clear();
}

/// Some jobs wait for files or for other jobs, so there are at least four, even on a small machine.
int Workers::UsualCount() {
  return std::max(4, static_cast<int>(std::thread::hardware_concurrency()));
}

void Workers::Add(std::function<void()> job) {
  if (!_has_threads) return job();
  const std::scoped_lock lock(_queue->mutex);
  _queue->jobs.push_back(std::move(job));
  _queue->changed.notify_one();
}

}  // namespace Engine
