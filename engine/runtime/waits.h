#pragma once

#include <functional>
#include <stop_token>

#include "engine/runtime/clock.h"
#include "engine/runtime/task.h"

namespace Engine {

// Waits for routines on the main thread: `co_await Delay(0.5s);`
//
// A wait ends in the first frame in which its time has come. It is cancelled when `cancel` is
// requested, or when whoever waits has gone.

/// In game time.
Task<> Delay(Seconds duration, std::stop_token cancel = {});

Task<> Frames(int count, std::stop_token cancel = {});
inline Task<> NextFrame(std::stop_token cancel = {}) {
  return Frames(1, std::move(cancel));
}

/// Until everything has its final place and the picture is drawn.
Task<> EndOfFrame();

/// For routines that begin on another thread: `co_await MainThread();` goes on in the next frame,
/// and the routine stays there.
class MainThread {
 public:
  MainThread();

  bool await_ready() const { return _thread == Executor::Current(); }
  void await_suspend(auto routine) {
    const auto thread = _thread;  // the routine may end, and this with it, before the call returns
    routine.promise().home = thread;
    thread->Resume(routine);
  }
  void await_resume() const {
    if (_thread->IsClosed()) throw TaskCancelled();
  }

 private:
  const std::shared_ptr<Executor> _thread;
};

/// Until `condition` is true; it is asked once a frame.
Task<> Until(std::function<bool()> condition, std::stop_token cancel = {});

}  // namespace Engine
